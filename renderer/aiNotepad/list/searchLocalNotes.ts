import { compareNames } from '../../foundation/text/compareNames';
import type { NotepadMeeting } from '../records/meetingRecords';
import { noteTimeOf } from '../search/noteSearch';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import type { ListScope } from '../state/listState';
import type { ListSort } from './listViewStorage';

/**
 * True when the note belongs in this list, as far as this device knows. Always false for the list of shared notes,
 * which only the server knows.
 */
export function fitsScope(note: NotepadMeeting, { view, filter, notebookId }: ListScope): boolean {
  if (Boolean(note.deleted_at) !== (view === 'trash') || filter === 'shared') return false;
  if (filter === 'meetings' && note.has_ai_lifecycle === false) return false;
  if (filter === 'notes' && note.has_ai_lifecycle !== false) return false;
  return notebookId == null || String(note.notebook_id ?? '') === String(notebookId);
}

const pinnedFirst = (notes: NotepadMeeting[]): NotepadMeeting[] => {
  const pinned = notes.filter(isMeetingPinned);
  return pinned.length ? [...pinned, ...notes.filter((note) => !isMeetingPinned(note))] : notes;
};

/**
 * Returns all notes in which this device can search. Pinned notes come first, then the notes from the server's list,
 * then other stored notes that match the list's filters.
 */
export function searchLocalNotes(
  serverRows: readonly NotepadMeeting[],
  held: Iterable<NotepadMeeting>,
  scope: ListScope,
  sort: ListSort,
): NotepadMeeting[] {
  const listed = new Set(serverRows.map(({ id }) => String(id)));
  const further = [...held].filter((note) => !listed.has(String(note.id)) && fitsScope(note, scope));
  if (sort === 'title') further.sort((one, other) => compareNames(one.title ?? '', other.title ?? ''));
  else {
    const field = sort === 'created' ? 'created_at' : 'updated_at';
    // Parsing dates is slow, so each is parsed only once.
    const times = new Map(further.map((note) => [note, noteTimeOf(note, field)]));
    further.sort((one, other) => (times.get(other) ?? 0) - (times.get(one) ?? 0));
  }
  return pinnedFirst([...serverRows, ...further]);
}
