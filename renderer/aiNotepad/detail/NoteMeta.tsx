/*
 * Shows a line of facts about a note: date, duration, notebook and, on request, status. `NoteMeta`
 * collects the facts that exist into one list and then draws them with a dot between neighbours,
 * so a missing fact leaves no stray dot.
 */
import { Fragment, type ReactNode } from 'react';
import { formatDayLabel } from '../../foundation/dates/formatDayLabel';
import { formatMeetingDuration } from '../../foundation/dates/formatMeetingDuration';
import { translateFormat } from '../../foundation/text/translateFormat';
import { isRawDateText } from '../../home/rules/noteRules';
import type { Id } from '../../server/endpoints/pathParts';
import { NoteStatusChip, noteStatusChipKind, showsStatusChip } from '../controls/NoteStatusChip';
import type { NotepadMeeting } from '../records/meetingRecords';
import styles from './NotePage.module.css';

interface NoteMetaProps {
  meeting: NotepadMeeting;
  notebook: { id: Id | null; name: string } | null;
  onOpenNotebook?: (id: Id) => void;
  showStatus?: boolean;
}

/**
 * Only the first non-empty time is parsed. If that one is invalid, the label is used and the later
 * times aren't tried. A label that is blank or just a raw date gives null.
 */
function dateText({ occurred_at, started_at, created_at, date_label: label }: NotepadMeeting): string | null {
  const time = Date.parse(occurred_at || started_at || created_at || '');
  if (!Number.isNaN(time)) return formatDayLabel(time);
  const named = label?.trim();
  return named && !isRawDateText(named) ? named : null;
}

export function NoteMeta({ meeting, notebook, onOpenNotebook, showStatus = false }: NoteMetaProps) {
  // The order in which items are added is the order on the page.
  const items: Array<{ key: string; content: ReactNode }> = [];
  const date = dateText(meeting);
  if (date) items.push({ key: 'date', content: <time>{date}</time> });
  const duration = formatMeetingDuration(meeting.duration_sec);
  if (duration) items.push({ key: 'duration', content: duration });
  // The name is a button only if there is both an id to open and a handler, otherwise plain text.
  if (notebook) {
    const { id, name } = notebook;
    const content =
      id !== null && onOpenNotebook ? (
        <button
          type="button"
          dir="auto"
          title={translateFormat('ai_notepad_open_notebook', { name })}
          onClick={() => onOpenNotebook(id)}
        >
          {name}
        </button>
      ) : (
        <span dir="auto">{name}</span>
      );
    items.push({ key: 'notebook', content });
  }
  const kind = noteStatusChipKind(meeting.status);
  if (showStatus && showsStatusChip(kind))
    items.push({
      key: 'status',
      content: (
        <span role="status">
          <NoteStatusChip status={kind} />
        </span>
      ),
    });
  // Avoids an empty row that could still take up space.
  if (!items.length) return null;
  return (
    <div className={styles.meta}>
      {items.map(({ key, content }, place) => (
        <Fragment key={key}>
          {place > 0 && <span aria-hidden="true">·</span>}
          {content}
        </Fragment>
      ))}
    </div>
  );
}
