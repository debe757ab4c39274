import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { usePixelRatio } from '../usePixelRatio';
import type { Size } from './annotations/useVideoAnnotations';
import { fitDisplaySize } from './fitDisplaySize';
import { useLaneSize } from './timeline/useLaneSize';

interface DisplayOptions {
  player: RefObject<HTMLVideoElement | null>;
  viewport: RefObject<HTMLElement | null>;
  fitsHeight: boolean;
  /**
   * True when there are annotations. The video then keeps its size, because annotations would otherwise be at the wrong
   * place.
   */
  isFixed: boolean;
  /**
   * Size at which the video was displayed before the app was closed. The positions of restored annotations refer to
   * this size.
   */
  firstSize?: Size | null | undefined;
}

/**
 * Returns the displayed size of the video, and a function that fits the video to the window again. The size is null
 * until it is known.
 */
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: fits again when one of these changes
  useEffect(() => {
    if (isReady && (!isFixed || !size)) fitNow();
  }, [isReady, fitsHeight, room.width, room.height, pixelRatio]);
  return [size, () => setReady(true)];
}
