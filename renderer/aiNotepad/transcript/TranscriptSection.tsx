/*
 * Turns transcript lines and a search text into the list that the drawer shows. Lines with
 * speakers are grouped into turns, filtered and rendered as rows that can be clicked, renamed and
 * reached with the arrow keys; lines without speakers take a simpler path. Before that, it deals
 * with a transcript that isn't loaded, has no lines or holds only blank text. Filtering comes
 * after grouping, so a match keeps its whole turn visible.
 */
import { type ReactNode, useDeferredValue, useEffect, useMemo, useRef } from 'react';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { translator } from '../../foundation/text/translator';
import { TextPlaceholder } from '../detail/artifactPlaceholders';
import type { MeetingTranscript } from '../state/contentState';
import type { TranscriptFocus } from '../state/detailState';
import { readTaggedLines } from './readTaggedLines';
import { groupSpeakerTurns, hasSpeakers, isSelfSpeaker, type SpeakerTurn, type TranscriptLine } from './speakerTurns';
import styles from './TranscriptSection.module.css';
import { TranscriptSegmentRow, type TranscriptSegmentRowProps } from './TranscriptSegmentRow';
import { matchesAllTerms, searchTerms } from './transcriptSearch';
import { useTranscriptFocus } from './useTranscriptFocus';

export type ShownTranscript = Pick<MeetingTranscript, 'isLoading'> & { segments: readonly TranscriptLine[] };

export interface TranscriptSectionProps extends Pick<TranscriptSegmentRowProps, 'onSegmentClick' | 'onRenameSpeaker'> {
  /** Null until the transcript has been loaded. */
  transcript: ShownTranscript | null;
  currentUserName: string | null | undefined;
  activeSegmentId: string | null;
  /** Shown while the transcript hasn't been loaded. */
  unread?: ReactNode;
  /** The line to scroll to. */
  focus?: TranscriptFocus | null;
  onFocusDone?: () => void;
  query?: string;
  /** True to scroll along while the recording is played. */
  followActive?: boolean;
  emptyText?: string;
}

const nothingFound = () => <TextPlaceholder text={translator.__('ai_notepad_transcript_no_matches')} />;

/** Shows a transcript without speaker names. Some of these transcripts still mark the user's own lines. */
function SpeakerlessLines({ lines, terms }: { lines: readonly TranscriptLine[]; terms: readonly string[] }) {
  // If no tagged lines come back, the original lines are filtered and shown as one paragraph.
  // Otherwise each line becomes a row, which can mark the user's own words.
  const tagged = useMemo(() => readTaggedLines(lines), [lines]);
  const found = (tagged ?? lines).filter(({ text }) => matchesAllTerms(text, terms));
  if (!found.length) return nothingFound();
  if (!tagged)
    return (
      <p className={styles.plain} dir="auto">
        {found.map(({ id, text }) => (
          <span key={id} data-segment-id={id}>
            {`${text?.trim() ?? ''}\n`}
          </span>
        ))}
      </p>
    );
  return (
    <ol className={styles.lines} aria-label={translator.__('ai_notepad_meeting_transcript_aria')}>
      {found.map((line) => (
        <TranscriptSegmentRow
          key={line.id}
          segment={line}
          isSelf={'isSelf' in line && line.isSelf === true}
          highlight={terms}
        />
      ))}
    </ol>
  );
}

const FOLLOWS_AGAIN_AFTER_MS = 4000;

/** Keeps scrolling to the line that is being played, but pauses for a few seconds after the user has scrolled. */
function useFollowing(isFollowing: boolean, activeSegmentId: string | null) {
  // Negative infinity makes the time since the last scroll infinite, so following works from the
  // start. After a scroll at 10000 ms, a line that starts at 13999 ms isn't followed, but one at
  // 14000 ms is.
  const movedAt = useRef(Number.NEGATIVE_INFINITY);
  const list = useRef<HTMLOListElement>(null);
  useEffect(() => {
    // Checked only when the active line or the setting changes. Nothing moves at the moment the
    // pause runs out; the list catches up at the next line.
    if (!isFollowing || activeSegmentId === null || Date.now() - movedAt.current < FOLLOWS_AGAIN_AFTER_MS) return;
    // The active row is the one with aria-current. If the search has filtered it out, nothing is
    // found and nothing scrolls. "nearest" leaves the list still when the row is already in view.
    list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
  }, [isFollowing, activeSegmentId]);
  const note = () => {
    movedAt.current = Date.now();
  };
  // Listens to the wheel and to touch instead of scroll events, because scrollIntoView causes
  // scroll events too and following would pause itself.
  return { list, moves: { onWheel: note, onTouchMove: note } };
}

/**
 * The active ID names a single line, but a turn can hold several. A turn is therefore active when
 * its memberIds contain that ID: one made of lines a, b and c stays active while b is played.
 */
function Turns({ turns, terms, section }: { turns: SpeakerTurn[]; terms: string[]; section: TranscriptSectionProps }) {
  const { activeSegmentId, currentUserName, followActive = false, onSegmentClick, onRenameSpeaker } = section;
  const { list, moves } = useFollowing(followActive, activeSegmentId);
  // Only the turns that passed the search are given as keys. The rows repeat these IDs in
  // data-arrow-row.
  const { isTabStop, listProps } = useArrowKeys<HTMLDivElement>({ keys: turns.map(({ id }) => id) });
  return (
    <div {...listProps} {...moves}>
      <ol ref={list} className={styles.lines} aria-label={translator.__('ai_notepad_meeting_transcript_aria')}>
        {turns.map((turn) =>
          turn.gap ? (
            <li key={turn.id} className={styles.gap} data-segment-id={turn.id}>
              {turn.text}
            </li>
          ) : (
            <TranscriptSegmentRow
              key={turn.id}
              segment={turn}
              isActive={activeSegmentId !== null && turn.memberIds.includes(activeSegmentId)}
              isSelf={isSelfSpeaker(turn.speaker, currentUserName)}
              isTabStop={isTabStop(turn.id)}
              onSegmentClick={onSegmentClick}
              onRenameSpeaker={onRenameSpeaker}
              highlight={terms}
            />
          ),
        )}
      </ol>
    </div>
  );
}

export function TranscriptSection(props: TranscriptSectionProps): ReactNode {
  const { transcript, unread, focus, onFocusDone, emptyText, query = '' } = props;
  // Keeps typing responsive: React first renders with the previous query, then filters with the
  // new one in a render that further typing can interrupt.
  const searched = useDeferredValue(query);
  const terms = useMemo(() => searchTerms(searched), [searched]);
  const lines = transcript?.segments;
  // Depends on the lines alone, so typing in the search field doesn't repeat the grouping. Null
  // means that no speakers are known and selects SpeakerlessLines below.
  const turns = useMemo(() => (lines && hasSpeakers(lines) ? groupSpeakerTurns(lines) : null), [lines]);
  const isLoaded = transcript !== null && !transcript.isLoading;
  // Scrolls to the requested line only after the search has been cleared, because the search could hide this line.
  useTranscriptFocus({ lines: isLoaded && !terms.length ? transcript.segments : null, turns, focus, onFocusDone });

  // The early returns come after the last hook, because React needs the same hooks in the same
  // order on every render.
  if (!isLoaded) return unread;
  // Must come before the check for blank text: every() is true for an empty list, which would then
  // be reported as garbled.
  if (!lines?.length) return <TextPlaceholder text={emptyText ?? translator.__('ai_notepad_no_transcript')} />;
  if (lines.every(({ text }) => !text?.trim()))
    return <TextPlaceholder text={translator.__('ai_notepad_transcript_garbled')} />;
  if (!turns) return <SpeakerlessLines lines={lines} terms={terms} />;
  const found = turns.filter(({ text }) => matchesAllTerms(text, terms));
  if (!found.length) return nothingFound();
  return <Turns turns={found} terms={terms} section={props} />;
}
