/*
 * Draws the video strip and places the removed parts, the selection, the playhead and both
 * selection handles over it, in percent of the visible range. Times arrive as seconds of the whole
 * video, and `view` decides where they land on screen. The components keep no state: pointer
 * presses go to the shared `drags` object, key presses pass through `moveEdgeByKey` first, and a
 * changed selection comes back through the props.
 */
import { type CSSProperties, memo, type RefObject } from 'react';
import { clamp } from '../../../common/clamp';
import { translator } from '../../../renderer/foundation/text/translator';
import { type ClipSegment, removedSpans } from '../segments/clipSegments';
import { formatTimecode } from '../segments/formatTimecode';
import { moveEdgeByKey } from './moveEdgeByKey';
import type { TrimTimelineProps } from './TrimTimeline';
import styles from './TrimTimeline.module.css';
import { isInView, percentOf, spanInView, spanStyle } from './timelinePositions';
import type { TimelineDrags } from './useTimelineDrags';

interface ClipBarProps extends TrimTimelineProps {
  view: ClipSegment;
  /**
   * Created by `TrimTimeline`, which also measures this element and gives the ref to the drag and
   * focus hooks, so it must stay on the element that spans the whole timeline.
   */
  bar: RefObject<HTMLDivElement | null>;
  /** Width of the timeline in pixels. 0 until it is measured. */
  width: number;
  drags: TimelineDrags;
}

const labelKeys = { start: 'clips_editor_selection_start', end: 'clips_editor_selection_end' };
/** In pixels. A narrower selection has no room for its start and end times side by side. */
const TWO_TIMES_WIDTH = 72;

/**
 * Memoized, so that the images aren't rendered again with each change of the playback position.
 * This only works while the caller passes the same array.
 */
const ThumbnailStrip = memo(({ thumbnails }: { thumbnails: string[] }) => (
  <div className={styles.thumbnails}>
    {thumbnails.map((thumbnail, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a thumbnail is identified by its position
      <img key={place} src={thumbnail} alt="" draggable={false} />
    ))}
  </div>
));

function SelectionHandle({ edge, ...props }: ClipBarProps & { edge: 'start' | 'end' }) {
  const { selection, duration, fps, view, drags, disabled } = props;
  const time = selection[edge];
  // In a zoomed timeline, an edge can lie outside the visible range. Its handle then stays at the
  // nearest end instead of leaving the bar.
  const place = clamp(percentOf(time, view), 0, 100);
  // In pixels. A selection from 10 to 20 s in a view of 60 s on 600 pixels is 100 wide, so both
  // times fit. One of 4 s is 40 wide, so the end time is stacked.
  const selectionWidth = ((selection.end - selection.start) / (view.end - view.start)) * props.width;
  const isStacked = edge === 'end' && props.width > 0 && selectionWidth < TWO_TIMES_WIDTH;
  return (
    <>
      <div
        role="slider"
        tabIndex={disabled ? undefined : 0}
        className={styles.handle}
        data-edge={edge}
        data-dragged={(drags.dragged?.kind === 'handle' && drags.dragged.edge === edge) || undefined}
        style={{ left: `${place}%` }}
        aria-label={translator.__(labelKeys[edge])}
        aria-valuemin={0}
        aria-valuemax={duration}
        aria-valuenow={time}
        aria-valuetext={formatTimecode(time, fps)}
        aria-disabled={disabled}
        onPointerDown={(event) => drags.dragHandle(event, edge)}
        onKeyDown={(event) => {
          // Must come before `moveEdgeByKey`, which stops the event for the keys it knows, even if
          // the result isn't used.
          if (disabled) return;
          const moved = moveEdgeByKey(event, time, { min: 0, max: duration }, fps);
          // The edge can't be moved out of the visible range of a zoomed timeline.
          if (moved !== null) drags.moveHandle(edge, clamp(moved, view.start, view.end));
        }}
      />
      <span
        className={styles.handleTime}
        data-stacked={isStacked || undefined}
        style={{ left: `${place}%`, '--place': `${place}%` } as CSSProperties}
        aria-hidden="true"
      >
        {formatTimecode(time, fps)}
      </span>
    </>
  );
}

/** The video as a row of thumbnails, with the removed parts, the selection and the playback position. */
export function ClipBar(props: ClipBarProps) {
  const { duration, segments, selection, currentTime, thumbnails, view, bar, drags } = props;
  return (
    <div className={styles.bar} ref={bar} data-testid="trim-bar" onPointerDown={drags.dragPlayhead}>
      <div className={styles.clip}>
        <ThumbnailStrip thumbnails={thumbnails} />
        {removedSpans(segments, duration).map((span) => {
          // The key is the start of the whole removed part, not of its visible piece, so it stays
          // the same when the zoom changes.
          const shown = spanInView(span, view);
          return shown && <div key={span.start} className={styles.removed} style={spanStyle(shown, view)} />;
        })}
        <div className={styles.selection} style={spanStyle(selection, view)} />
      </div>
      {isInView(currentTime, view) && (
        <div className={styles.playhead} style={{ left: `${percentOf(currentTime, view)}%` }} />
      )}
      <SelectionHandle {...props} edge="start" />
      <SelectionHandle {...props} edge="end" />
    </div>
  );
}
