import type { RootState } from '../../foundation/store/store';
import { listParameters } from '../panel/listParameters';
import { noteMatchesQuery, searchTokensOf } from '../search/noteSearch';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { fitsScope } from './searchLocalNotes';
import { selectIsListUnread } from './useListedNotes';

/** The selected note has left the list, by another filter or a deletion elsewhere. */
export function selectIsGoneFromList(state: RootState): boolean {
  const { selectedMeetingId, selectedOutsideList, meetings, listView } = state.aiNotepad;
  if (selectedMeetingId === null || selectedOutsideList || !meetings.allIds.length) return false;
  if (meetings.allIds.some((id) => String(id) === String(selectedMeetingId))) return false;
  // Until the server has answered, the list shows what this device knows.
  if (selectIsListUnread(state, listParameters(listView))) return false;
  const note = selectMeetingById(state, selectedMeetingId);
  const scope = meetings.scope ?? {};
  // The note may have been found on this device, or stand further down than has been read.
  return !note || !fitsScope(note, scope) || !noteMatchesQuery(note, searchTokensOf(scope.q ?? ''));
}
