/*
 * Draws the removed parts that are in view, and over them a slider for each visible edge. Nothing
 * here holds state: segments, view, focus and the current drag come in as props, and pointer and
 * key input goes out through `drags` and `focus`.
 */
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import { type ClipSegment, removedSpans } from '../segments/clipSegments';
import { boundaryLabel, boundaryLimits, type CutBoundary, isSameBoundary } from '../segments/cutBoundaries';
import { formatTimecode } from '../segments/formatTimecode';
import { moveEdgeByKey } from './moveEdgeByKey';
import type { TrimTimelineProps } from './TrimTimeline';
import styles from './TrimTimeline.module.css';
import { isInView, percentOf, spanInView, spanStyle } from './timelinePositions';
import type { FocusedBoundary } from './useFocusedBoundary';
import type { TimelineDrags } from './useTimelineDrags';

interface BoundaryLaneProps extends TrimTimelineProps {
  /**
   * The visible range, in seconds of the original video. Positions are percentages of it.
   */
  view: ClipSegment;
  boundaries: CutBoundary[];
  drags: TimelineDrags;
  /**
   * Its `boundary` has to be an object from `boundaries`, because the handle compares the two by
   * identity.
   */
  focus: FocusedBoundary;
}

/**
 * Only announces the keys to assistive technology. `moveEdgeByKey` handles them, so the two must
 * be changed together.
 */
const KEYS = 'ArrowLeft ArrowRight Shift+ArrowLeft Shift+ArrowRight PageUp PageDown Home End';

/**
 * One edge as a slider. Its React key is made of segment index and edge, not time, so the element
 * keeps its focus while the edge moves.
 */
function BoundaryHandle({ boundary, ...props }: BoundaryLaneProps & { boundary: CutBoundary }) {
  const { segments, duration, fps, view, drags, focus, disabled } = props;
  const { ref, time, side } = boundary;
  // With 0–2 and 5–8 kept at 30 fps, the edge at 2 can move from 1/30 to 5 - 1/30. The fallback
  // applies when the segment doesn't exist or the duration isn't positive.
  const limits = boundaryLimits(segments, ref, duration, fps) ?? { min: 0, max: duration };
  const label = boundaryLabel(boundary);
  const timecode = formatTimecode(time, fps);
  // Compared by segment and edge, because `cutBoundaries` builds new objects on each call.
  const isDragged = drags.dragged?.kind === 'boundary' && isSameBoundary(drags.dragged.ref, ref);
  return (
    <div
      role="slider"
      tabIndex={disabled ? undefined : 0}
      className={styles.boundary}
      data-side={side}
      data-dragged={isDragged || undefined}
      data-focused={focus.boundary === boundary || undefined}
      style={{ left: `${percentOf(time, view)}%` }}
      title={fillTemplate('clips_editor_boundary_hint', { label, time: timecode })}
      aria-label={label}
      aria-valuemin={limits.min}
      aria-valuemax={limits.max}
      aria-valuenow={time}
      aria-valuetext={timecode}
      aria-keyshortcuts={KEYS}
      aria-disabled={disabled}
      onFocus={() => focus.onFocus(ref)}
      onBlur={focus.onBlur}
      onPointerDown={(event) => {
        if (disabled || event.button !== 0) return;
        // Moves the keyboard focus first. The undo step of the previously focused edge then ends before this drag
        // begins a new one.
        event.currentTarget.focus();
        drags.dragBoundary(event, boundary);
      }}
      onKeyDown={(event) => {
        // Null means that there is nothing to move. A time of 0 is a valid result, hence the
        // explicit comparison below.
        const moved = disabled ? null : moveEdgeByKey(event, time, limits, fps);
        if (moved !== null) drags.moveBoundary(ref, moved);
      }}
    />
  );
}

/** Shows the removed parts of the video, with a draggable edge wherever one meets a kept part. */
export function BoundaryLane(props: BoundaryLaneProps) {
  const { segments, duration, view, boundaries, focus } = props;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms
    <div className={styles.boundaries} role="group" aria-label={translator.__('clips_editor_cut_boundaries')}>
      {removedSpans(segments, duration).map((span, cutIndex) => {
        // Parts out of view are skipped here and not filtered out earlier, so that `cutIndex`
        // keeps matching the numbering in `cutBoundaries`.
        const shown = spanInView(span, view);
        // Both edges of a removed part share its index, so focusing either one highlights it.
        const isActive = focus.boundary?.cutIndex === cutIndex;
        return (
          shown && (
            <div
              key={span.start}
              className={styles.cut}
              data-active={isActive || undefined}
              style={spanStyle(shown, view)}
            />
          )
        );
      })}
      {boundaries
        .filter(({ time }) => isInView(time, view))
        .map((boundary) => (
          <BoundaryHandle key={`${boundary.ref.segmentIndex} ${boundary.ref.edge}`} {...props} boundary={boundary} />
        ))}
    </div>
  );
}
