import { type RefObject, useLayoutEffect, useState } from 'react';
import { alignToPixels } from '../alignToPixels';
import type { Box } from '../model/annotation';

export interface ImageLayout {
  /** Position of the image in the scrollable area around it, in display pixels. */
  image: Box;
  stage: { width: number; height: number };
}

/**
 * Returns the position of the image, and updates it when the window or the image is resized. Null while the image isn't
 * displayed.
 */
export function useImageLayout(
  image: RefObject<HTMLElement | null>,
  stage: RefObject<HTMLElement | null>,
): ImageLayout | null {
  const [layout, setLayout] = useState<ImageLayout | null>(null);
  useLayoutEffect(() => {
    const [inner, outer] = [image.current, stage.current];
    if (!inner || !outer) return;
    const measure = () => {
      if (inner.parentElement) alignToPixels(inner.parentElement);
      const [shown, around] = [inner.getBoundingClientRect(), outer.getBoundingClientRect()];
      const { width, height } = shown;
      const next = { x: shown.left - around.left, y: shown.top - around.top, width, height };
      const isLaidOut = width > 0 && height > 0;
      setLayout(isLaidOut ? { image: next, stage: { width: around.width, height: around.height } } : null);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(inner);
    observer.observe(outer);
    return () => observer.disconnect();
  }, [image, stage]);
  return layout;
}
