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

/** The same list of notes, however it is searched and sorted. */
export const sameListPlace = (one: ListScope, other: ListScope): boolean =>
  sameListScope({ ...one, q: null, sort: null }, { ...other, q: null, sort: null });

/** A listed note that the server's page leaves out stays for as long as it seems to belong there. */
export function keptInScope(meeting: NotepadMeeting | undefined, scope: ListScope): boolean {
  if (!meeting || Boolean(meeting.deleted_at) !== (scope.view === 'trash')) return false;
  if (scope.filter === 'meetings' && meeting.has_ai_lifecycle === false) return false;
  if (scope.filter === 'notes' && meeting.has_ai_lifecycle === true) return false;
  return !scope.notebookId || meeting.notebook_id == null || textOf(meeting.notebook_id) === textOf(scope.notebookId);
}

/** A note that somebody has just made is listed only where it surely belongs. */
export function pushedIntoScope(scope: ListScope | null | undefined, meeting: NotepadMeeting): boolean {
  if (meeting.deleted_at) return false;
  if (!scope) return true;
  if (scope.view === 'trash' || scope.q?.trim() || scope.filter === 'shared') return false;
  if (scope.filter === 'meetings' && meeting.has_ai_lifecycle === false) return false;
  if (scope.filter === 'notes' && meeting.has_ai_lifecycle !== false) return false;
  return !scope.notebookId || textOf(meeting.notebook_id) === textOf(scope.notebookId);
}
