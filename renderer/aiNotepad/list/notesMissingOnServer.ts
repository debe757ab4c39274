import type { Id } from '../../server/endpoints/pathParts';
import { isLocalNoteId } from '../notesCache/noteKeys';
import type { NotepadListPage, NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import type { AiNotepadState } from '../state/aiNotepadState';
import { sameListScope, shouldAddToList, shouldStayInList } from '../state/listScope';
import type { ListScope } from '../state/listState';

const timesOf: Record<string, (note: NotepadMeeting) => number> = {
  edited: ({ updated_at }) => Date.parse(updated_at ?? ''),
  created: ({ created_at }) => Date.parse(created_at ?? ''),
};

type Place = 'before' | 'within' | 'behind' | 'unknown';

/** Returns a function that says whether a note belongs before, on or behind this page of the server's list. */
function placesIn({ meetings, hasMore }: NotepadListPage, isFirst: boolean, sort: string | null | undefined) {
  if (isFirst && !hasMore) return (): Place => 'within';
  const timeOf = timesOf[sort ?? ''];
  const [first, last] = [meetings[0], meetings.at(-1)];
  if (!timeOf || !first || !last) return (): Place => 'unknown';
  const [start, end] = [isFirst ? Number.POSITIVE_INFINITY : timeOf(first), timeOf(last)];
  return (note: NotepadMeeting): Place => {
    const time = timeOf(note);
    if (time >= start) return 'before';
    if (time > end) return 'within';
    return hasMore ? 'behind' : 'unknown';
  };
}

/**
 * Returns the notes that should be on this page of the server's list but aren't. They were deleted, are no longer shared
 * or were moved to another notebook, and the app has missed the event. Leaves out notes that are open, being edited or
 * were changed since the request.
 */
export function notesMissingOnServer(
  { meetings: asked }: AiNotepadState,
  { meetings, outbox, noteEditorByMeeting, selectedMeetingId }: AiNotepadState,
  page: NotepadListPage,
  { scope, isFirst }: { scope: ListScope; isFirst: boolean },
): Id[] {
  // Search results may lack a note because it was changed.
  if (scope.q?.trim() || scope.filter || !asked.scope || !sameListScope(asked.scope, scope)) return [];
  const there = [...page.meetings.map(({ id }) => id), ...outbox.entries.map(({ meetingId }) => meetingId)];
  const spared = new Set([...there, selectedMeetingId].map(String));
  const isSpared = (id: Id) => spared.has(String(id)) || isLocalNoteId(id) || noteEditorByMeeting[String(id)]?.dirty;
  const placeOf = placesIn(page, isFirst, scope.sort);
  const missed: Id[] = [];
  for (const id of asked.allIds) {
    const note = asked.byId.get(id);
    if (!shouldStayInList(note, scope) || !note) continue;
    const place = placeOf(note);
    // The list is sorted by date, so the next notes also belong on later pages. This isn't true after a pinned note,
    // which is at the top regardless of its date.
    if (place === 'behind' && !isMeetingPinned(note)) break;
    if (place === 'within' && note === meetings.byId.get(id) && !isSpared(id)) missed.push(id);
  }
  return missed;
}

/**
 * Removes notes from a response if they were deleted during the request, or if their deletion hasn't reached the server
 * yet.
 */
export function withoutDeletedNotes(
  asked: AiNotepadState,
  now: AiNotepadState,
  rows: NotepadMeeting[],
): NotepadMeeting[] {
  const deletions = [...asked.outbox.entries, ...now.outbox.entries].filter(({ kind }) => kind === 'delete');
  const deleted = new Set(deletions.map(({ meetingId }) => String(meetingId)));
  const isGone = (id: Id) => asked.meetings.byId.has(id) && !now.meetings.byId.has(id);
  return rows.filter(({ id }) => !deleted.has(String(id)) && !isGone(id));
}

/**
 * Returns the IDs of notes that were created during the request and belong in the list. The response may lack them.
 */
export function notesCreatedSince(asked: AiNotepadState, { meetings }: AiNotepadState, scope: ListScope): Id[] {
  // Notes that this device had stored may have been added during the request too, and these may be deleted by now.
  if (!asked.cache.hydrated) return [];
  return meetings.allIds.filter((id) => {
    const note = meetings.byId.get(id);
    return note && !asked.meetings.byId.has(id) && shouldAddToList(scope, note);
  });
}
