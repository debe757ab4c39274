/*
 * Opens a note in its own window after passing its ID to `keepEmptyNote`, without waiting for the
 * window.
 */
import { platform } from '../../foundation/platform/platform';
import { keepEmptyNote } from '../keptEmptyNotes';
import type { NotepadMeeting } from '../records/meetingRecords';

export function openInOwnWindow({ id, title }: Pick<NotepadMeeting, 'id' | 'title'>): void {
  keepEmptyNote(id);
  void platform.noteWindows.open(id, title);
}
