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
  /** The size in an earlier run whose drawings are back. */
  firstSize?: Size | null | undefined;
}

/** How large the clip is shown; null until that is known. */
export function useDisplaySize(options: DisplayOptions): [Size | null, () => void] {
  const { player, viewport, fitsHeight, isFixed, firstSize = null } = options;
  const [size, setSize] = useState<Size | null>(firstSize);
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
