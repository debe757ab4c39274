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
   * True when the video has annotations, or can get them back with undo or redo. The video is then not resized with the
   * window, because the positions of the annotations refer to its displayed size.
   */
  isFixed: boolean;
  /**
   * Set when a draft is reopened: the size at which the video was displayed before. The positions of the annotations
   * refer to this size.
   */
  firstSize?: Size | null | undefined;
}

/**
 * Returns the video's displayed size, which is null until it is known, and a function to call when the video's metadata
 * has loaded.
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
