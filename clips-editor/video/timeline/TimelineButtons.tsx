/*
 * Renders the controls under the timeline, with a line of text between them that reports what is
 * going on. Zoom is handled here through `useTimelineZoom`, while the other buttons call the
 * callbacks from the props. The text shows one thing at a time: a notice from the zoom hook,
 * otherwise the focused edge, otherwise the state of the view. A button can be off in two ways:
 * disabled for the whole timeline, or idle because its own action isn't possible now.
 */
import { Button, Tooltip } from '@mantine/core';
import { Brackets, type LucideIcon, Pause, Play, Scissors, Undo2, ZoomIn, ZoomOut } from 'lucide-react';
import type { MouseEvent } from 'react';
import { Icon } from '../../../renderer/foundation/controls/Icon';
import { onSingleClick } from '../../../renderer/foundation/controls/onSingleClick';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import type { ClipSegment } from '../segments/clipSegments';
import { boundaryLabel, type CutBoundary } from '../segments/cutBoundaries';
import { formatTimecode } from '../segments/formatTimecode';
import type { TrimTimelineProps } from './TrimTimeline';
import styles from './TrimTimeline.module.css';
import { useTimelineZoom } from './useTimelineZoom';
import { maxZoomSelection } from './zoomWindow';

interface TimelineButtonsProps extends TrimTimelineProps {
  view: ClipSegment;
  /**
   * The edge whose name and time the text shows. Null when there is none, and the text then
   * describes the view.
   */
  focusedBoundary: CutBoundary | null;
}

interface TimelineButtonProps {
  icon: LucideIcon;
  /**
   * A key that the button translates itself, unlike `tip`, which is finished text because the zoom
   * hint has a time filled in.
   */
  textKey: string;
  tip: string;
  disabled: boolean;
  /**
   * True when a click would have no effect. The button isn't disabled, so that it can get the keyboard focus and its
   * tooltip can explain why.
   */
  isIdle?: boolean;
  variant?: 'default' | 'subtle';
  onClick: (event: MouseEvent<HTMLElement>) => void;
}

/**
 * An idle button only looks disabled: Mantine styles it through `data-disabled`, `aria-disabled`
 * tells assistive technology, and the click handler is left out. The three must change together.
 * `|| undefined` removes the attributes when the button isn't idle, because a data attribute with
 * the value "false" would still be present for a CSS selector.
 */
function TimelineButton(props: TimelineButtonProps) {
  const { icon, textKey, tip, disabled, isIdle = false, variant = 'default', onClick } = props;
  return (
    <Tooltip label={tip} multiline maw="40ch">
      <Button
        size="xs"
        variant={variant}
        className={styles.button}
        leftSection={<Icon icon={icon} size={16} />}
        disabled={disabled}
        aria-disabled={isIdle || undefined}
        data-disabled={isIdle || undefined}
        onClick={isIdle ? undefined : onClick}
      >
        {translator.__(textKey)}
      </Button>
    </Tooltip>
  );
}

/**
 * Returns a text with the visible range, if the timeline is zoomed, and the number of quiet parts, if there are any.
 */
function describeView({ view, fps, quietSpans }: TimelineButtonsProps, isZoomed: boolean): string {
  const [start, end] = [formatTimecode(view.start, fps), formatTimecode(view.end, fps)];
  const { length: count } = quietSpans;
  const countKey = count === 1 ? 'clips_editor_quiet_count_one' : 'clips_editor_quiet_count_many';
  // A part that doesn't apply is `false` and is filtered out below, so the separator appears only
  // between two texts. Without zoom and quiet parts, the result is an empty string.
  const parts = [
    isZoomed && fillTemplate('clips_editor_showing', { start, end }),
    count > 0 && fillTemplate(countKey, { count }),
  ];
  return parts.filter(Boolean).join(' · ');
}

/** The row under the timeline, with buttons for playback, zoom, undo, and keeping or removing the selection. */
export function TimelineButtons(props: TimelineButtonsProps) {
  const { duration, currentTime, fps, disabled, isPlaying, focusedBoundary } = props;
  // The hook gets both the props, which include the selection and `onZoomChange`, and the visible
  // range that results from the current zoom.
  const { isZoomed, notice, toggleZoom } = useTimelineZoom(props, props.view);
  const zoomTip = isZoomed
    ? translator.__('clips_editor_whole_clip_hint')
    : fillTemplate('clips_editor_zoom_hint', { maximum: formatTimecode(maxZoomSelection(duration), fps) });
  const told = focusedBoundary
    ? `${boundaryLabel(focusedBoundary)} ${formatTimecode(focusedBoundary.time, fps)}`
    : describeView(props, isZoomed);
  // The status element below stays in the page even without a notice, because screen readers
  // announce changes inside a live region that already exists. The notice is keyed by its number,
  // so that a repeated text with a new number becomes a new element. `told` is outside the live
  // region, so moving an edge doesn't produce a status announcement for every step.
  return (
    <div className={styles.buttons}>
      <TimelineButton
        icon={isPlaying ? Pause : Play}
        textKey={isPlaying ? 'clips_editor_pause' : 'clips_editor_preview'}
        tip={translator.__(isPlaying ? 'clips_editor_pause_hint' : 'clips_editor_preview_hint')}
        disabled={disabled}
        onClick={props.onTogglePlay}
      />
      <span className={styles.elapsed}>
        {formatTimecode(currentTime, fps)} / {formatTimecode(duration, fps)}
      </span>
      <TimelineButton
        icon={isZoomed ? ZoomOut : ZoomIn}
        textKey={isZoomed ? 'clips_editor_whole_clip' : 'clips_editor_zoom'}
        tip={zoomTip}
        disabled={disabled}
        variant="subtle"
        onClick={toggleZoom}
      />
      <p className={styles.readout} title={notice?.text ?? told}>
        <span role="status">{notice && <span key={notice.number}>{notice.text}</span>}</span>
        {!notice && told}
      </p>
      <span className={styles.divider} />
      <div className={styles.changes}>
        <TimelineButton
          icon={Undo2}
          textKey="clips_editor_undo"
          tip={translator.__('clips_editor_undo_hint')}
          disabled={disabled}
          isIdle={!props.canUndo}
          variant="subtle"
          onClick={props.onUndo}
        />
        <TimelineButton
          icon={Brackets}
          textKey="clips_editor_keep"
          tip={translator.__(props.canKeepSelection ? 'clips_editor_keep_hint' : 'clips_editor_keep_off')}
          disabled={disabled}
          isIdle={!props.canKeepSelection}
          onClick={props.onKeepSelection}
        />
        <TimelineButton
          icon={Scissors}
          textKey="clips_editor_remove"
          tip={translator.__(props.canRemoveSelection ? 'clips_editor_remove_hint' : 'clips_editor_remove_off')}
          disabled={disabled}
          isIdle={!props.canRemoveSelection}
          // After a removal, a remaining part of the video is selected. A double click would remove this part too, and so
          // would the space key, with which the user may want to play the video.
          onClick={(event) => {
            // `detail` is the click count of a mouse click, and 0 when the keyboard triggers the
            // click. Keyboard users therefore keep their place, while after a mouse click the
            // space key no longer reaches this button.
            if (event.detail > 0) event.currentTarget.blur();
            onSingleClick(props.onRemoveSelection)(event);
          }}
        />
      </div>
    </div>
  );
}
