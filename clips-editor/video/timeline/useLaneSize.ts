/*
 * Measures an element when it is mounted and whenever it is resized, and reports each new size
 * both as the returned state and through `onResize`.
 */
import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react';
import type { LaneSize } from './extractThumbnails';

export function useLaneSize(lane: RefObject<HTMLElement | null>, onResize: (size: LaneSize) => void): LaneSize {
  const [size, setSize] = useState<LaneSize>({ width: 0, height: 0 });
  const measure = useEffectEvent((element: HTMLElement) => {
    const { width, height } = element.getBoundingClientRect();
    // Without a width, for example while hidden, the element keeps its last known size.
    if (width <= 0 || (width === size.width && height === size.height)) return;
    setSize({ width, height });
    onResize({ width, height });
  });
  useLayoutEffect(() => {
    const element = lane.current;
    if (!element) return;
    measure(element);
    const observer = new ResizeObserver(() => measure(element));
    observer.observe(element);
    return () => observer.disconnect();
  }, [lane]);
  return size;
}
