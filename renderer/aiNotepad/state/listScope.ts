import type { NotepadMeeting } from '../records/meetingRecords';
import type { ListScope } from './listState';

const textOf = (value: unknown) => String(value ?? '');

export function sameListScope(one: ListScope, other: ListScope): boolean {
  return (
    (one.view ?? null) === (other.view ?? null) &&
    (one.filter ?? null) === (other.filter ?? null) &&
    (one.sort ?? null) === (other.sort ?? null) &&
    textOf(one.notebookId) === textOf(other.notebookId) &&
    textOf(one.q).trim() === textOf(other.q).trim()
  );
}

/** True when both are the same list of notes, regardless of search and order. */
export const sameListPlace = (one: ListScope, other: ListScope): boolean =>
  sameListScope({ ...one, q: null, sort: null }, { ...other, q: null, sort: null });

/**
 * True when a note should stay in the list although the server's response doesn't contain it, for example because it
 * belongs to a later page.
 */
export function shouldStayInList(meeting: NotepadMeeting | undefined, scope: ListScope): boolean {
  if (!meeting || Boolean(meeting.deleted_at) !== (scope.view === 'trash')) return false;
  if (scope.filter === 'meetings' && meeting.has_ai_lifecycle === false) return false;
  if (scope.filter === 'notes' && meeting.has_ai_lifecycle === true) return false;
  return !scope.notebookId || meeting.notebook_id == null || textOf(meeting.notebook_id) === textOf(scope.notebookId);
}

/**
 * True when a new note certainly belongs in the list. False when only the server can tell, for example during a search.
 */
export function shouldAddToList(scope: ListScope | null | undefined, meeting: NotepadMeeting): boolean {
  if (meeting.deleted_at) return false;
  if (!scope) return true;
  if (scope.view === 'trash' || scope.q?.trim() || scope.filter === 'shared') return false;
  if (scope.filter === 'meetings' && meeting.has_ai_lifecycle === false) return false;
  if (scope.filter === 'notes' && meeting.has_ai_lifecycle !== false) return false;
  return !scope.notebookId || textOf(meeting.notebook_id) === textOf(scope.notebookId);
}
