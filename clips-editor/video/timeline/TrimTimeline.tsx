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

/** All times are in seconds of the original video. */
export interface TrimTimelineProps {
  /** Length of the video. Always greater than 0. */
  duration: number;
  segments: ClipSegment[];
  currentTime: number;
  selection: ClipSegment;
  /** Thumbnails of the visible range. */
  thumbnails: string[];
  fps: number;
  /** The volume of each part of the video. Null until it is known, and for a video without readable audio. */
  peaks: number[] | null;
  quietSpans: ClipSegment[];
  /** The visible range. Null when the whole video is visible. */
  zoom: ClipSegment | null;
  isPlaying: boolean;
  canUndo: boolean;
  canKeepSelection: boolean;
  canRemoveSelection: boolean;
  /** True while the video is being saved. Nothing can be changed then. */
  disabled: boolean;
  onSelectionChange: (selection: ClipSegment) => void;
  onSeek: (time: number) => void;
  /** Called when the user moves an edge, with the time that the player must show. */
  onScrub: (time: number) => void;
  /** Called with true when a drag starts, and with false when it ends. */
  onScrubbingChange: (isScrubbing: boolean) => void;
  onBoundaryChange: (boundary: BoundaryRef, time: number) => void;
  /**
   * Called when the user releases an edge, or when the edge loses the keyboard focus. Undo then reverts all its moves
   * in one step.
   */
  onBoundaryGestureEnd: () => void;
  onSelectQuietSpan: (span: ClipSegment) => void;
  onZoomChange: (zoom: ClipSegment | null) => void;
  onLaneResize: (size: LaneSize) => void;
  onTogglePlay: () => void;
  onUndo: () => void;
  onKeepSelection: () => void;
  onRemoveSelection: () => void;
}

/** A timeline of the video or a part of it, on which the user chooses what to keep and what to remove. */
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
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms
    <div
      className={styles.timeline}
      role="group"
      aria-label={translator.__('clips_editor_trim_timeline')}
      aria-busy={disabled}
      data-dragging={drags.dragged !== null || undefined}
    >
      <ClipBar {...props} view={view} bar={bar} width={width} drags={drags} />
      {/* An edge disappears when it is dragged to the start or end of the video, but the drag continues. So the lane must stay visible even without edges. */}
      {(boundaries.length > 0 || isBoundaryDragged) && (
        <BoundaryLane {...props} view={view} boundaries={boundaries} drags={drags} focus={focus} />
      )}
      {peaks && peaks.length > 0 ? (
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
      ) : (
        // Reserves the space. Otherwise, the handles would move away from the mouse when the waveform appears.
        <div className={styles.waveform} />
      )}
      <TimelineButtons {...props} view={view} focusedBoundary={focus.boundary} />
    </div>
  );
}
