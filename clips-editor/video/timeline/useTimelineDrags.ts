import { type PointerEvent as ReactPointerEvent, type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { clamp } from '../../../common/clamp';
import { type ClipSegment, clampSelectionEdge } from '../segments/clipSegments';
import { type BoundaryRef, boundaryLimits, type CutBoundary } from '../segments/cutBoundaries';
import type { TrimTimelineProps } from './TrimTimeline';
import { percentOf, timeAt } from './timelinePositions';

type Dragged =
  { kind: 'playhead' } | { kind: 'handle'; edge: 'start' | 'end' } | { kind: 'boundary'; ref: BoundaryRef };

interface Drag {
  dragged: Dragged;
  pointerId: number;
  /** Pixels between the pointer and the dragged edge, which stay the same during the drag. */
  grip: number;
}

export interface TimelineDrags {
  dragged: Dragged | null;
  dragPlayhead: (event: ReactPointerEvent) => void;
  dragHandle: (event: ReactPointerEvent, edge: 'start' | 'end') => void;
  dragBoundary: (event: ReactPointerEvent, boundary: CutBoundary) => void;
  /** `moveHandle` and `moveBoundary` are also called when the user moves an edge with the keyboard. */
  moveHandle: (edge: 'start' | 'end', time: number) => void;
  moveBoundary: (ref: BoundaryRef, time: number) => void;
}

/**
 * Handles dragging on the timeline. A drag follows the pointer on the whole page until the mouse button is released.
 */
export function useTimelineDrags(
  props: TrimTimelineProps,
  view: ClipSegment,
  bar: RefObject<HTMLElement | null>,
): TimelineDrags {
  const { duration, segments, selection, fps, disabled, onScrub, onSeek } = props;
  const [drag, setDrag] = useState<Drag | null>(null);

  const moveHandle = (edge: 'start' | 'end', time: number) => {
    const next = clampSelectionEdge({ ...selection, [edge]: time }, edge, duration, fps);
    props.onSelectionChange(next);
    onScrub(next[edge]);
  };
  const moveBoundary = (ref: BoundaryRef, time: number) => {
    const limits = boundaryLimits(segments, ref, duration, fps);
    // The edge stops at its limit even if the pointer moves further. The player must show the time of the edge, not
    // that of the pointer.
    const next = limits ? clamp(time, limits.min, limits.max) : time;
    props.onBoundaryChange(ref, next);
    onScrub(next);
  };

  /**
   * Starts a drag. `time` is the position of the dragged edge, which is needed to keep the edge at the same distance
   * from the pointer.
   */
  const begin = (event: ReactPointerEvent, dragged: Dragged, time?: number): boolean => {
    if (disabled || drag || event.button !== 0 || !bar.current) return false;
    const { left, width } = bar.current.getBoundingClientRect();
    const share = time === undefined ? null : clamp(percentOf(time, view), 0, 100) / 100;
    const grip = share === null ? 0 : event.clientX - (left + share * width);
    setDrag({ dragged, pointerId: event.pointerId, grip });
    props.onScrubbingChange(true);
    return true;
  };

  const follow = useEffectEvent((event: PointerEvent) => {
    if (!drag || !bar.current || event.pointerId !== drag.pointerId) return;
    const time = timeAt(event.clientX - drag.grip, bar.current, view);
    if (time === null) return;
    const { dragged } = drag;
    if (dragged.kind === 'playhead') onSeek(time);
    else if (dragged.kind === 'handle') moveHandle(dragged.edge, time);
    else moveBoundary(dragged.ref, time);
  });
  const tellEnd = useEffectEvent((dragged: Dragged) => {
    props.onScrubbingChange(false);
    if (dragged.kind === 'boundary') props.onBoundaryGestureEnd();
  });

  useEffect(() => {
    if (!drag) return;
    const release = (event: PointerEvent) => event.pointerId === drag.pointerId && setDrag(null);
    const onMove = (event: PointerEvent) => follow(event);
    window.addEventListener('pointermove', onMove);
    window.addEventListener('pointerup', release);
    window.addEventListener('pointercancel', release);
    return () => {
      window.removeEventListener('pointermove', onMove);
      window.removeEventListener('pointerup', release);
      window.removeEventListener('pointercancel', release);
      tellEnd(drag.dragged);
    };
  }, [drag]);
  // When the user saves during a drag, for example with the keyboard, the drag ends.
  if (disabled && drag) setDrag(null);

  return {
    dragged: drag?.dragged ?? null,
    dragPlayhead(event) {
      const time = bar.current && timeAt(event.clientX, bar.current, view);
      if (begin(event, { kind: 'playhead' }) && time !== null) onSeek(time);
    },
    dragHandle(event, edge) {
      event.stopPropagation();
      begin(event, { kind: 'handle', edge }, selection[edge]);
    },
    dragBoundary(event, { ref, time }) {
      if (begin(event, { kind: 'boundary', ref }, time)) onScrub(time);
    },
    moveHandle,
    moveBoundary,
  };
}
