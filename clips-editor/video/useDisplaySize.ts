import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { usePixelRatio } from '../usePixelRatio';
import type { Size } from './annotations/useVideoAnnotations';
import { fitDisplaySize } from './fitDisplaySize';
import { useLaneSize } from './timeline/useLaneSize';

interface DisplayOptions {
  player: RefObject<HTMLVideoElement | null>;
  viewport: RefObject<HTMLElement | null>;
  fitsHeight: boolean;
  /** Drawings must not move on the picture, so it keeps its size as soon as there are any. */
  isFixed: boolean;
}

/** How large the clip is shown; null until that is known. */
export function useDisplaySize({ player, viewport, fitsHeight, isFixed }: DisplayOptions): [Size | null, () => void] {
  const [size, setSize] = useState<Size | null>(null);
  const room = useLaneSize(viewport, () => {});
  const pixelRatio = usePixelRatio();
  const fitNow = useEffectEvent(() => {
    const { videoWidth: width = 0, videoHeight: height = 0 } = player.current ?? {};
    const next = fitDisplaySize({ width, height }, room.width > 0 ? room : null, fitsHeight, pixelRatio);
    if (next) setSize(next);
  });
  const [isReady, setReady] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are what it is fitted to
  useEffect(() => {
    if (isReady && (!isFixed || !size)) fitNow();
  }, [isReady, fitsHeight, room.width, room.height, pixelRatio]);
  return [size, () => setReady(true)];
}
