import type { RootState } from '../../foundation/store/store';
import { listParameters } from '../panel/listParameters';
import { noteMatchesQuery, searchTokensOf } from '../search/noteSearch';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { fitsScope } from './searchLocalNotes';
import { selectIsListUnread } from './useListedNotes';

/**
 * True when the selected note is no longer in the list, because the filter has changed or somebody has deleted the
 * note.
 */
export function selectIsGoneFromList(state: RootState): boolean {
  const { selectedMeetingId, selectedOutsideList, meetings, listView } = state.aiNotepad;
  if (selectedMeetingId === null || selectedOutsideList || !meetings.allIds.length) return false;
  if (meetings.allIds.some((id) => String(id) === String(selectedMeetingId))) return false;
  // Until the server has responded, the list shows the notes on this device.
  if (selectIsListUnread(state, listParameters(listView))) return false;
  const note = selectMeetingById(state, selectedMeetingId);
  const scope = meetings.scope ?? {};
  // The note may have been found on this device, or it may be on a page that hasn't been loaded.
  return !note || !fitsScope(note, scope) || !noteMatchesQuery(note, searchTokensOf(scope.q ?? ''));
}
