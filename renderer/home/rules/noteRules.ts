import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';

const firstTime = (...times: (string | null | undefined)[]): number =>
  times.map((time) => Date.parse(time ?? '')).find((time) => !Number.isNaN(time)) ?? 0;

type NoteTimes = Pick<NotepadMeeting, 'updated_at' | 'occurred_at' | 'created_at' | 'pinned_at'>;

/** Returns the time at which a note was last edited. 0 when it is unknown. */
export const noteEditedAt = (note: NoteTimes): number => firstTime(note.updated_at, note.occurred_at, note.created_at);

const notePinnedAt = (note: NoteTimes): number => firstTime(note.pinned_at) || noteEditedAt(note);

const hasWords = ({ title, excerpt }: NotepadMeeting) => Boolean(title?.trim() || excerpt?.trim());

/** True for a date or time in ISO format. */
export const isRawDateText = (text: string): boolean => /^\d{4}-\d{2}-\d{2}(?:$|[T ]\d{2}:\d{2})/.test(text);

const OFFERED = 3;

/** Returns the notes to show: pinned ones first, then the most recently edited. */
export function pickRecentNotes(notes: readonly NotepadMeeting[]): NotepadMeeting[] {
  const isPinned = (note: NotepadMeeting) => note.pinned === true;
  return notes
    .filter((note) => !note.deleted_at && hasWords(note))
    .sort(
      (a, b) =>
        Number(isPinned(b)) - Number(isPinned(a)) ||
        (isPinned(a) ? notePinnedAt(b) - notePinnedAt(a) : noteEditedAt(b) - noteEditedAt(a)),
    )
    .slice(0, OFFERED);
}
