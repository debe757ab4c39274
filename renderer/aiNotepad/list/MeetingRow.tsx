/*
 * Draws one note as a row of the notes list, with its title, status, search match and menu button.
 * The row keeps no state of its own: the list passes in whether it is selected, renamed or
 * leaving, and gets clicks, menu requests and new titles back through callbacks. With a search
 * text, the title and a snippet are highlighted by `drawMatch`. The row is memoized with a
 * comparison by content at the end, so it is drawn again only when something in its props has
 * changed.
 */
import { VisuallyHidden } from '@mantine/core';
import { Ellipsis, Pin, Star } from 'lucide-react';
import { type DragEvent, type MouseEvent, memo, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { DateTime } from '../../foundation/dates/DateTime';
import { formatDayLabel } from '../../foundation/dates/formatDayLabel';
import { formatMeetingDuration } from '../../foundation/dates/formatMeetingDuration';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { NoteStatusChip, noteStatusChipKind } from '../controls/NoteStatusChip';
import { RenameField } from '../controls/RenameField';
import { keyboardMenuAnchor, type MenuAnchor } from '../navigation/menuAnchors';
import { noteDragType } from '../navigation/noteDrag';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import type { NotepadMeeting } from '../records/meetingRecords';
import { searchTokensOf } from '../search/noteSearch';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import { meetingSortDate } from './groupMeetings';
import { HighlightedText } from './HighlightedText';
import type { ListSort } from './listViewStorage';
import styles from './MeetingRow.module.css';
import { findMatchRanges, meetingSearchMatch, shortenStart } from './meetingSearchMatch';

export interface MeetingRowProps {
  note: NotepadMeeting;
  sort: ListSort;
  /** Search text without spaces around it. Empty when there is no search. */
  searchQuery: string;
  /** True when the list has a heading for pinned notes. Their rows then need no pin icon. */
  isGrouped: boolean;
  isSelected: boolean;
  /**
   * True for a row that can be reached with the Tab key. The others have a `tabIndex` of -1 and
   * get focus only from code or a click.
   */
  isTabStop: boolean;
  isMenuOpen: boolean;
  isRenaming: boolean;
  /** True while the note is being deleted or restored. */
  isLeaving: boolean;
  isDraggable: boolean;
  /**
   * Offset and height of the row go straight into its style, so the list decides where each row
   * is.
   */
  top: number;
  height: number;
  /**
   * Place of the row and number of rows, as screen readers announce them. `aria-posinset` counts
   * from 1.
   */
  place: number;
  count: number;
  onSelect: (note: NotepadMeeting) => void;
  onOpenMenu: (note: NotepadMeeting, anchor: MenuAnchor) => void;
  onRenameEnd: (note: NotepadMeeting, title: string | null, byKey: boolean) => void;
}

/**
 * Labels that tell in which part of a note the match was found. A field that isn't listed here
 * gets a snippet without a label.
 */
const matchLabels = new Map([
  ['summary', 'ai_notepad_match_in_summary'],
  ['notes', 'ai_notepad_match_in_notes'],
  ['transcript', 'ai_notepad_match_in_transcript'],
  ['insights', 'ai_notepad_match_in_insights'],
  ['action_items', 'ai_notepad_match_in_action_items'],
]);

export function noteTitleOf({ id, title, has_ai_lifecycle: isMeeting }: NotepadMeeting): string {
  // A title of spaces only counts as missing. Any other title is returned as it is, with its outer
  // spaces.
  if (title?.trim()) return title;
  // A recording without a title is called "New meeting" until it is saved, and "Untitled note" afterwards.
  return translator.__(isMeeting && isLocalNoteId(id) ? 'ai_notepad_recording_untitled' : 'ai_notepad_untitled_note');
}

/** Returns when the note was created or edited, and how long its meeting took. */
export function noteWhenText(note: NotepadMeeting, sort: ListSort): string {
  // Null when the note has no usable date for this sort order. The row then shows the note's
  // `date_label`.
  const time = meetingSortDate(note, sort);
  const key = sort === 'created' ? 'ai_notepad_row_created_at' : 'ai_notepad_row_edited_at';
  const when =
    time === null
      ? note.date_label
      : translateFormat(key, { day: formatDayLabel(time), time: new DateTime(time).showTime() });
  // Only an explicit false hides the duration. If the field is missing, the note is treated like a
  // meeting.
  const duration = note.has_ai_lifecycle === false ? null : formatMeetingDuration(note.duration_sec);
  return [when, duration].filter(Boolean).join(' · ');
}

/** Returns the title and the line below it, with the search matches highlighted. */
function drawMatch(note: NotepadMeeting, searchQuery: string) {
  const match = meetingSearchMatch(note, searchQuery);
  const title = noteTitleOf(note);
  // The ranges of a match count from the start of its snippet. They fit the title only if the
  // snippet is the whole title as shown; otherwise the matches are searched for again in the
  // title.
  const isOwnTitle = match?.field === 'title' && match.snippet === title;
  const ranges = isOwnTitle ? match.ranges : findMatchRanges(title, searchTokensOf(searchQuery));
  const label = match && matchLabels.get(match.field);
  // The snippet line is left out when the match is in the title, because the title itself already
  // shows it.
  const found = match && shortenStart(match);
  return {
    title: <HighlightedText text={title} ranges={ranges} />,
    snippet: found && match.field !== 'title' && (
      <span className={styles.snippet} dir="auto">
        {label && <span className={styles.field}>{translator.__(label)}</span>}
        <HighlightedText text={found.snippet} ranges={found.ranges} />
      </span>
    ),
  };
}

/**
 * The comparison below checks callbacks by identity. The list has to pass the same functions each
 * time, or each of its rows is drawn again whenever the list is.
 */
export const MeetingRow = memo((props: MeetingRowProps) => {
  const { note, sort, searchQuery, isGrouped, isSelected, isMenuOpen, isRenaming, isLeaving, isDraggable } = props;
  const row = useRef<HTMLLIElement>(null);
  const title = noteTitleOf(note);
  const id = `ai-note-row-${note.id}`;
  const found = searchQuery ? drawMatch(note, searchQuery) : { title, snippet: null };
  const when = noteWhenText(note, sort);

  function onContextMenu(event: MouseEvent): void {
    // Leaves the browser's own menu to the text field, for example for pasting.
    if (isRenaming) return;
    event.preventDefault();
    // Comes after `preventDefault`, so a note that is being deleted or restored shows no menu at
    // all, not even the browser's.
    if (isLeaving) return;
    // Ignores the `contextmenu` event of the menu key, because pressing the key has already opened the menu.
    if (event.button !== 2 && event.detail === 0 && isMenuOpen) return;
    props.onOpenMenu(note, { x: event.clientX, y: event.clientY, returnFocusTo: row.current });
  }

  function onMore(event: MouseEvent<HTMLButtonElement>): void {
    // Without this, the click would also reach the row and select the note.
    event.stopPropagation();
    // Places the menu at the button, but returns the focus to the row afterwards, because the
    // button isn't a tab stop.
    props.onOpenMenu(note, { ...keyboardMenuAnchor(event.currentTarget), returnFocusTo: row.current });
  }

  function onDragStart({ dataTransfer }: DragEvent): void {
    // A drag carries strings only, so whoever receives the note gets its ID as a string, even if
    // it is a number here.
    dataTransfer.setData(noteDragType, String(note.id));
    dataTransfer.effectAllowed = 'move';
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list handles the keys for all its rows
    <li
      ref={row}
      id={id}
      data-note-row={note.id}
      className={styles.row}
      style={{ top: props.top, height: props.height }}
      tabIndex={props.isTabStop ? 0 : -1}
      aria-label={translateFormat('ai_notepad_open_note_aria', { title })}
      aria-describedby={when ? `${id}-when` : undefined}
      aria-current={isSelected || undefined}
      aria-busy={isLeaving || undefined}
      aria-setsize={props.count}
      aria-posinset={props.place}
      data-menu-open={isMenuOpen || undefined}
      draggable={isDraggable && !isRenaming && !isLeaving}
      onDragStart={onDragStart}
      onClick={isRenaming || isLeaving ? undefined : () => props.onSelect(note)}
      onContextMenu={onContextMenu}
    >
      <span className={styles.line}>
        {note.starred === true && <Icon icon={Star} size={14} fill="currentColor" className={styles.star} />}
        {isRenaming ? (
          <RenameField
            value={note.title ?? ''}
            label={translator.__('ai_notepad_rename_note_label')}
            maxLength={maxMeetingTitleChars}
            onEnd={(name, byKey) => props.onRenameEnd(note, name, byKey)}
          />
        ) : (
          <span className={note.title?.trim() ? styles.title : `${styles.title} ${styles.untitled}`} dir="auto">
            {found.title}
          </span>
        )}
        {!isGrouped && isMeetingPinned(note) && (
          <Pin size={14} className={styles.pin} role="img" aria-label={translator.__('ai_notepad_pinned')} />
        )}
        {!isRenaming && !isLeaving && (
          <button
            type="button"
            tabIndex={-1}
            className={`${controls.iconButton} ${controls.small} ${styles.more}`}
            aria-label={translateFormat('ai_notepad_row_more', { title })}
            aria-haspopup="menu"
            aria-expanded={isMenuOpen}
            onClick={onMore}
          >
            <Icon icon={Ellipsis} size={16} />
          </button>
        )}
      </span>
      {found.snippet}
      <NoteStatusChip status={noteStatusChipKind(note.status)} />
      {when && <VisuallyHidden id={`${id}-when`}>{when}</VisuallyHidden>}
    </li>
  );
}, meetingRowPropsEqual);

/**
 * Compares nested objects and arrays by their JSON. The order of keys matters: {a: 1, b: 2} and
 * {b: 2, a: 1} count as different, which costs no more than drawing the row once more.
 */
function sameField(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  const areObjects = typeof one === 'object' && typeof other === 'object' && one !== null && other !== null;
  return areObjects && JSON.stringify(one) === JSON.stringify(other);
}

/**
 * The number of fields is compared too, because the loop only visits the fields of `one`. Without
 * it, {id: 5} would equal {id: 5, starred: true}, and a new star wouldn't appear.
 */
function sameNote(one: NotepadMeeting, other: NotepadMeeting): boolean {
  if (one === other) return true;
  const fields = Object.entries(one);
  return (
    fields.length === Object.keys(other).length &&
    fields.every(([name, value]) => sameField(value, other[name as keyof NotepadMeeting]))
  );
}

/** Compares notes by their content, because loading the list again creates new objects for the same notes. */
function meetingRowPropsEqual({ note, ...one }: MeetingRowProps, { note: next, ...other }: MeetingRowProps) {
  const names = Object.keys(one) as Array<keyof typeof one>;
  // The quick identity checks come first, so the fields of the note are compared only if the other
  // props are the same.
  return names.every((name) => one[name] === other[name]) && sameNote(note, next);
}
