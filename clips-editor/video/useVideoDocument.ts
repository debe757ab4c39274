import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { FRAMES_PER_SECOND } from '../../common/recordingFormat';
import { type EditHistoryActions, useEditHistory } from '../model/useEditHistory';
import type { VideoAnnotation } from './annotations/videoAnnotations';
import {
  type ClipSegment,
  clipAnnotationsToSegments,
  coversWholeClip,
  keepSelection,
  longestKeptSpanInWindow,
  removeSelection,
  sameSegments,
  wholeClipSegments,
} from './segments/clipSegments';
import { type BoundaryRef, isSameBoundary, moveBoundary } from './segments/cutBoundaries';
import { zoomWindow } from './timeline/zoomWindow';

interface Edit {
  segments: ClipSegment[];
  annotations: VideoAnnotation[];
}

const noEdit: Edit = { segments: [], annotations: [] };

/** Adapts the undo history of the whole document for callers that change only the annotations. */
function annotationSteps(steps: EditHistoryActions<Edit>): EditHistoryActions<VideoAnnotation[]> {
  const lift = (change: (annotations: VideoAnnotation[]) => VideoAnnotation[]) => (edit: Edit) => {
    const annotations = change(edit.annotations);
    return annotations === edit.annotations ? edit : { ...edit, annotations };
  };
  return {
    ...steps,
    change: (change) => steps.change(lift(change)),
    changeLive: (change) => steps.changeLive(lift(change)),
    changeAll: (change) => steps.changeAll(lift(change)),
    restart: (annotations) => steps.restart({ ...noEdit, annotations }),
  };
}

/**
 * Manages an edited video: its kept segments and its annotations, which share one undo history, and the selection on
 * the timeline.
 */
export function useVideoDocument(duration: number, draft: Edit = noEdit) {
  const [history, steps] = useEditHistory<Edit>(draft);
  const { past, present, future } = history;
  const { segments, annotations } = present;
  const [selection, setSelection] = useState<ClipSegment>({
    start: segments[0]?.start ?? 0,
    end: segments.at(-1)?.end ?? 0,
  });
  const [zoom, setZoom] = useState<ClipSegment | null>(null);
  /** The edge being moved, and the segments before the first move. */
  const gesture = useRef<{ boundary: BoundaryRef; before: ClipSegment[] } | null>(null);

  const begin = useEffectEvent(() => {
    const whole = wholeClipSegments(duration);
    steps.changeLive((now) => ({ ...now, segments: whole }));
    setSelection({ start: 0, end: duration });
  });
  const isUnknown = duration > 0 && segments.length === 0;
  useEffect(() => {
    if (isUnknown) begin();
  }, [isUnknown]);

  /**
   * Selects the longest part of the visible range that isn't removed. If all of this range is removed, zooms out and
   * selects the whole edited video.
   */
  const resetSelection = (kept: ClipSegment[]) => {
    const longest = longestKeptSpanInWindow(kept, zoomWindow(zoom, duration), FRAMES_PER_SECOND);
    if (!longest) setZoom(null);
    setSelection(longest ?? { start: kept[0]?.start ?? 0, end: kept.at(-1)?.end ?? duration });
  };
  const fitted = (now: Edit, kept: ClipSegment[]): Edit => ({
    segments: kept,
    annotations: clipAnnotationsToSegments(now.annotations, kept),
  });
  const trim = (kept: ClipSegment[]) => {
    if (kept === segments) return;
    steps.change((now) => fitted(now, kept));
    resetSelection(kept);
  };
  const endBoundaryGesture = () => {
    const { current } = gesture;
    if (!current) return;
    gesture.current = null;
    if (sameSegments(segments, current.before)) return steps.dropStep();
    steps.changeLive((now) => fitted(now, now.segments));
    resetSelection(segments);
  };
  const apply = (edit: Edit | undefined, step: () => void) => {
    if (!edit) return;
    gesture.current = null;
    step();
    resetSelection(edit.segments);
  };

  const kept = keepSelection(segments, selection, FRAMES_PER_SECOND);
  const rest = removeSelection(segments, selection, FRAMES_PER_SECOND);
  return {
    segments,
    annotations,
    annotationSteps: useMemo(() => annotationSteps(steps), [steps]),
    canUndo: past.length > 0,
    canRedo: future.length > 0,
    isDirty: annotations.length > 0 || (duration > 0 && segments.length > 0 && !coversWholeClip(segments, duration)),
    /**
     * True when the video has annotations, or can get them back with undo or redo. The video is then not resized with
     * the window, because the positions of the annotations refer to its displayed size.
     */
    holdsAnnotations: [...past, present, ...future].some((edit) => edit.annotations.length > 0),
    selection,
    setSelection,
    zoom,
    setZoom,
    canKeep: !sameSegments(kept, segments),
    canRemove: segments.length > 0 && !sameSegments(rest, segments),
    keep: () => trim(kept),
    remove: () => trim(rest),
    changeBoundary(boundary: BoundaryRef, time: number) {
      const next = moveBoundary(segments, boundary, time, duration, FRAMES_PER_SECOND);
      if (next === segments) return;
      if (!gesture.current || !isSameBoundary(gesture.current.boundary, boundary)) {
        endBoundaryGesture();
        steps.snapshot();
        gesture.current = { boundary, before: segments };
      }
      steps.changeLive((now) => ({ ...now, segments: next }));
    },
    endBoundaryGesture,
    undo: () => apply(past.at(-1), steps.undo),
    redo: () => apply(future[0], steps.redo),
  };
}
