import type { KeyboardEvent } from 'react';
import { frameDuration } from '../segments/clipSegments';
import type { BoundaryLimits } from '../segments/cutBoundaries';

const PAGE_SECONDS = 10;

/**
 * Handles the keys that move an edge on the timeline, and returns the edge's new time. Null for other keys, which the
 * rest of the page can handle.
 */
export function moveEdgeByKey(event: KeyboardEvent, time: number, ends: BoundaryLimits, fps: number): number | null {
  if (event.ctrlKey || event.metaKey || event.altKey) return null;
  const step = event.shiftKey ? 1 : frameDuration(fps);
  const times = new Map([
    ['ArrowLeft', time - step],
    ['ArrowRight', time + step],
    ['PageDown', time - PAGE_SECONDS],
    ['PageUp', time + PAGE_SECONDS],
    ['Home', ends.min],
    ['End', ends.max],
  ]);
  const moved = times.get(event.key);
  if (moved === undefined) return null;
  event.preventDefault();
  event.stopPropagation();
  return moved;
}
