import type { RootState } from '../../foundation/store/store';
import { listParameters } from '../panel/listParameters';
import { noteMatchesQuery, searchTokensOf } from '../search/noteSearch';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { sameListScope } from '../state/listScope';
import { fitsScope } from './searchLocalNotes';

/**
 * True when the selected note is no longer in the list, for example because of a search, or because somebody has
 * deleted the note.
 */
export function selectIsGoneFromList(state: RootState): boolean {
  const { selectedMeetingId, selectedOutsideList, meetings, listView } = state.aiNotepad;
  if (selectedMeetingId === null || selectedOutsideList || !meetings.allIds.length) return false;
  if (meetings.allIds.some((id) => String(id) === String(selectedMeetingId))) return false;
  const scope = meetings.scope ?? {};
  // Until the server has sent the new list, it isn't known whether the list contains the note.
  if (!sameListScope(scope, { ...listParameters(listView), sort: scope.sort })) return false;
  const note = selectMeetingById(state, selectedMeetingId);
  // A note that fits the filters and the search may be on a later page that hasn't been loaded, so it stays open.
  return !note || !fitsScope(note, scope) || !noteMatchesQuery(note, searchTokensOf(scope.q ?? ''));
}
