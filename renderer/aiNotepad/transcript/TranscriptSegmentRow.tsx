import { memo, useLayoutEffect, useRef } from 'react';
import { translateFormat } from '../../foundation/text/translateFormat';
import { clockDuration } from '../media/durations';
import { SpeakerRenameField } from './SpeakerRenameField';
import { speakerLabel, startOfLine, type TranscriptLine } from './speakerTurns';
import styles from './TranscriptSection.module.css';
import { highlightMatches, SPEAKER_ID_PATTERN } from './transcriptText';

export interface TranscriptSegmentRowProps {
  segment: TranscriptLine;
  /** True when this line is being played. */
  isActive?: boolean;
  /** True when the user has spoken this line. */
  isSelf?: boolean;
  /**
   * True for the only line whose time the Tab key reaches. The arrow keys move from there to the times of the other
   * lines.
   */
  isTabStop?: boolean;
  onSegmentClick?: (segmentId: string, seconds: number) => void;
  onRenameSpeaker?: (speakerId: string, name: string) => void;
  highlight: readonly string[];
}

/**
 * Text that grows while somebody is speaking. Replaces only its end. If React replaced the whole text, words that the
 * user has selected would be deselected.
 */
function GrowingText({ text }: { text: string }) {
  const element = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const parent = element.current as HTMLSpanElement;
    const node = (parent.firstChild ?? parent.appendChild(new Text())) as Text;
    let same = 0;
    while (same < text.length && text[same] === node.data[same]) same += 1;
    node.replaceData(same, node.length - same, text.slice(same));
  }, [text]);
  return <span ref={element} />;
}

/** A line of a transcript. A click on the line moves the recording's player to its start time. */
export const TranscriptSegmentRow = memo((props: TranscriptSegmentRowProps) => {
  const { segment, isActive = false, isSelf = false, isTabStop = false, highlight } = props;
  const { text = '' } = segment;
  const { onSegmentClick, onRenameSpeaker } = props;
  const start = startOfLine(segment);
  const time = start === null ? '' : clockDuration(start);
  const speaker = speakerLabel(segment);
  const speakerId = String(segment.speaker?.id ?? '');
  const canRename = onRenameSpeaker && SPEAKER_ID_PATTERN.test(speakerId);
  const jump = onSegmentClick && (() => onSegmentClick(segment.id, start ?? 0));
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the line's time is a button that does the same
    <li
      className={styles.line}
      data-segment-id={segment.id}
      data-own={isSelf || undefined}
      data-clickable={jump ? true : undefined}
      aria-current={isActive || undefined}
      // Selecting text with the mouse must not move the player.
      onClick={jump && (() => getSelection()?.isCollapsed !== false && jump())}
    >
      {(speaker || time) && (
        <div className={styles.head}>
          {canRename ? (
            <SpeakerRenameField speakerId={speakerId} name={speaker} onRename={onRenameSpeaker} />
          ) : (
            speaker && (
              <span className={styles.name} dir="auto">
                {speaker}
              </span>
            )
          )}
          {jump ? (
            <button
              type="button"
              className={styles.time}
              data-arrow-row={segment.id}
              tabIndex={isTabStop ? 0 : -1}
              aria-label={translateFormat('ai_notepad_jump_to_segment', { time: time || speaker, speaker })}
            >
              {time}
            </button>
          ) : (
            time && <span className={styles.time}>{time}</span>
          )}
        </div>
      )}
      <p dir="auto">{highlight.length ? highlightMatches(text, highlight) : <GrowingText text={text} />}</p>
    </li>
  );
});
