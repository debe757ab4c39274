/*
 * Renders one action item as a list row that can hold the keyboard focus: a checkbox, the text,
 * and small facts such as the due date, the note and a task link. The checkbox and Space both end
 * in `toggle`. A click on the text, the note button and Enter all end in `open`. The row doesn't
 * change the item itself. It reports to its parent through the two callbacks, and its only own
 * state is whether the "no access" message is visible.
 */
import { Checkbox } from '@mantine/core';
import { CalendarDays, ExternalLink, FileText, Lock } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import styles from './MyActionItems.module.css';

interface MyActionItemRowProps {
  item: NotepadActionItem;
  fallbackMeetingTitle?: string;
  active?: boolean;
  onNavigateToMeeting: (meetingId: Id, itemId: Id) => void;
  onToggleDone: (meetingId: Id, itemId: Id, done: boolean) => void;
}

/** Formats the due date in UTC. In local time, it could become the day before. */
export function dueText({ due_date: date, due_label: label }: Pick<NotepadActionItem, 'due_date' | 'due_label'>) {
  // An empty label also becomes null, so the row then leaves out the calendar icon.
  if (!date) return label || null;
  // Takes only the day from the start of the value: '2026-05-04T10:00:00Z' gives '2026-05-04'. A
  // value that doesn't start this way leaves `day` undefined, and the caller gets it back
  // unchanged.
  const [day] = /^\d{4}-\d{2}-\d{2}/.exec(date) ?? [];
  return (day && formatInZone(day, 'UTC', { dateStyle: 'medium' })) || date;
}

export function MyActionItemRow(props: MyActionItemRowProps) {
  const { item, fallbackMeetingTitle, active = false, onNavigateToMeeting, onToggleDone } = props;
  const { id, text, done = false, kind, meeting, task_link: taskLink } = item;
  // Set when the user tries to open a note that isn't shared with them. Nothing resets it, so the
  // message stays until the row is unmounted.
  const [isRefused, setRefused] = useState(false);
  // Undefined if the item names no note. The note button is then missing, and `open` does nothing.
  const noteId = meeting?.id ?? item.meeting_id;
  // Only an explicit false blocks the note. Without a `meeting`, or without the flag, the row
  // tries to open it.
  const canOpen = meeting?.can_open !== false;
  // For a note that can't be opened, this text replaces the title even if the record has one.
  const title = canOpen ? meeting?.title || fallbackMeetingTitle : translator.__('ai_notepad_meeting_not_shared');
  // Empty parts are dropped before joining: the title "Budget" and the date label "4 May" without
  // a customer give "Budget — 4 May".
  const noteLabel = [title || translator.__('ai_notepad_meeting_fallback'), meeting?.date_label, meeting?.customer_name]
    .filter(Boolean)
    .join(' — ');
  const due = dueText(item);

  const toggle = () => onToggleDone(noteId ?? '', id, !done);
  // A click on the text comes here only if no text is selected, so that selecting words to copy
  // them doesn't open the note.
  function open(): void {
    if (noteId === undefined) return;
    if (canOpen) onNavigateToMeeting(noteId, id);
    else setRefused(true);
  }
  function onKeyDown(event: KeyboardEvent): void {
    // Key events from the checkbox and the buttons bubble up to the row. Without the target check,
    // Space on the checkbox would toggle the item twice.
    if (event.target !== event.currentTarget || (event.key !== ' ' && event.key !== 'Enter')) return;
    // Otherwise Space would also scroll the page.
    event.preventDefault();
    if (event.key === ' ') toggle();
    else open();
  }

  return (
    <li
      className={styles.item}
      data-action-item={id}
      aria-current={active || undefined}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: Space ticks the item, Enter opens its note
      tabIndex={0}
      onKeyDown={onKeyDown}
    >
      <Checkbox
        size="xs"
        className={styles.box}
        checked={done}
        aria-label={translator.__(done ? 'ai_notepad_mark_not_done' : 'ai_notepad_mark_done')}
        onChange={toggle}
      />
      <div className={styles.words}>
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: Enter opens the note too */}
        <p
          className={done ? styles.done : undefined}
          dir="auto"
          onClick={() => getSelection()?.isCollapsed !== false && open()}
        >
          {text}
        </p>
        <div className={styles.facts}>
          {kind && (
            <span className={styles.kind} data-kind={kind}>
              {kind}
            </span>
          )}
          {due && (
            <span className={styles.fact}>
              <Icon icon={CalendarDays} size={12} />
              {due}
            </span>
          )}
          {noteId !== undefined && (
            <button
              type="button"
              className={`${controls.link} ${styles.fact} ${styles.note}`}
              aria-label={translateFormat('ai_notepad_go_to_meeting', { title: noteLabel })}
              title={noteLabel}
              onClick={open}
            >
              <Icon icon={FileText} size={12} />
              <span dir="auto">{noteLabel}</span>
            </button>
          )}
          {taskLink && (
            <button
              type="button"
              className={`${controls.link} ${styles.fact}`}
              onClick={() => void openInBrowser(taskLink)}
            >
              <Icon icon={ExternalLink} size={12} />
              {translator.__('ai_notepad_task_link')}
            </button>
          )}
        </div>
        {isRefused && (
          <p className={styles.refused} role="status">
            <Icon icon={Lock} size={12} />
            {translator.__('ai_notepad_meeting_no_access')}
          </p>
        )}
      </div>
    </li>
  );
}
