import { useMemo, useRef } from 'react';
import { translator } from '../../../renderer/foundation/text/translator';
import type { ClipSegment } from '../segments/clipSegments';
import { type BoundaryRef, cutBoundaries } from '../segments/cutBoundaries';
import { BoundaryLane } from './BoundaryLane';
import { ClipBar } from './ClipBar';
import type { LaneSize } from './extractThumbnails';
import { TimelineButtons } from './TimelineButtons';
import styles from './TrimTimeline.module.css';
import { useFocusedBoundary } from './useFocusedBoundary';
import { useLaneSize } from './useLaneSize';
import { useTimelineDrags } from './useTimelineDrags';
import { WaveformLane } from './WaveformLane';
import { zoomWindow } from './zoomWindow';

/** All times are seconds of the source clip. */
export interface TrimTimelineProps {
  /** Above 0. */
  duration: number;
  segments: ClipSegment[];
  currentTime: number;
  selection: ClipSegment;
  /** Pictures of what the timeline shows now. */
  thumbnails: string[];
  fps: number;
  /** Of the whole clip; null without sound. */
  peaks: number[] | null;
  quietSpans: ClipSegment[];
  /** Null for the whole clip. */
  zoom: ClipSegment | null;
  isPlaying: boolean;
  canUndo: boolean;
  canKeepSelection: boolean;
  canRemoveSelection: boolean;
  /** While the clip is being saved. */
  disabled: boolean;
  onSelectionChange: (selection: ClipSegment) => void;
  onSeek: (time: number) => void;
  /** The player shows the moment that is being dragged. */
  onScrub: (time: number) => void;
  /** Whether something is being dragged. */
  onScrubbingChange: (isScrubbing: boolean) => void;
  onBoundaryChange: (boundary: BoundaryRef, time: number) => void;
  /** The boundary was let go: all its moves since it was taken hold of are one step to undo. */
  onBoundaryGestureEnd: () => void;
  onSelectQuietSpan: (span: ClipSegment) => void;
  onZoomChange: (zoom: ClipSegment | null) => void;
  onLaneResize: (size: LaneSize) => void;
  onTogglePlay: () => void;
  onUndo: () => void;
  onKeepSelection: () => void;
  onRemoveSelection: () => void;
}

/** Shows a clip, or a part of it, as a bar on which people choose what to keep and what to cut. */
export function TrimTimeline(props: TrimTimelineProps) {
  const { duration, segments, zoom, peaks, quietSpans, disabled } = props;
  const bar = useRef<HTMLDivElement>(null);
  const { width } = useLaneSize(bar, props.onLaneResize);
  const view = useMemo(() => zoomWindow(zoom, duration), [zoom, duration]);
  const boundaries = useMemo(() => cutBoundaries(segments, duration), [segments, duration]);
  const drags = useTimelineDrags(props, view, bar);
  const isBoundaryDragged = drags.dragged?.kind === 'boundary';
  const focus = useFocusedBoundary(boundaries, isBoundaryDragged, props.onBoundaryGestureEnd, bar);

  return (
    // biome-ignore lint/a11y/useSemanticElements: no group of form fields
    <div
      className={styles.timeline}
      role="group"
      aria-label={translator.__('clips_editor_trim_timeline')}
      aria-busy={disabled}
      data-dragging={drags.dragged !== null || undefined}
    >
      <ClipBar {...props} view={view} bar={bar} width={width} drags={drags} />
      {/* The lane stays while its last boundary is dragged to the clip's end, where there is none. */}
      {(boundaries.length > 0 || isBoundaryDragged) && (
        <BoundaryLane {...props} view={view} boundaries={boundaries} drags={drags} focus={focus} />
      )}
      {peaks && peaks.length > 0 && (
        <WaveformLane
          peaks={peaks}
          quietSpans={quietSpans}
          view={view}
          duration={duration}
          fps={props.fps}
          width={width}
          disabled={disabled}
          onSelectQuietSpan={props.onSelectQuietSpan}
        />
      )}
      <TimelineButtons {...props} view={view} focusedBoundary={focus.boundary} />
    </div>
  );
}
