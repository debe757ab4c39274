/*
 * Searches the server for people to add to a room and puts the outcome into the state of the
 * add-members modal. `searchUserAsync` drives one search from start to end and gets its people
 * from `findColleagues`, which can also be dispatched on its own. Both `searchUserAsync` and
 * `dropSearch` raise the shared `generation`, so a newer search or a reset silences the older one.
 */
import { selectCurrentUserId } from '../../auth/authSelectors';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { addMembersModalActionTypes, searchUsers, setSearchingStatus } from '../../modals/addMembersModal';
import { addNamedPeople } from '../../people/addNamedPeople';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { toColleague } from '../../people/toColleague';
import { apiEndpoints } from '../../server/apiEndpoints';
import type { Person } from '../../server/chatAdapters/records';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { buildQuery } from '../../server/chatService/serviceAnswers';
import { handleCommonErr } from '../../server/handleCommonErr';
import { requireResponse } from '../../server/requireResponse';
import { transactions } from '../../server/transactions';

const MOST_FOUND = 30;

/** Sequence number of the newest search. Results of earlier ones are ignored. */
let generation = 0;

const setProgress = (inProgress: boolean) => ({ type: addMembersModalActionTypes.ADD_MEMBERS_IS_PROGRESS, inProgress });

/** Searches for colleagues and stores their names and photos. The user is never in the result. */
export const findColleagues =
  (text: string): AppThunk<Promise<Person[]>> =>
  async (dispatch, getState) => {
    // Taken before the request, so that a response arriving after the session has ended stores no
    // names and gives an empty list.
    const stillSignedIn = whileSignedIn(getState);
    const query = buildQuery({ search: text, per_page: MOST_FOUND });
    const path = apiEndpoints.searchUser + query;
    const response = requireResponse(await transactions.getRequest(path, getState().auth.sessionId));
    if (!stillSignedIn()) return [];
    // `!==` does not convert types. An own id of '7' would not equal the number 7, and the user
    // would stay in the list.
    const ownId = Number(selectCurrentUserId(getState()));
    // The server's answer may be an object with a `users` list or the bare list itself.
    const found = eachOf(isPayload(response) ? response.users : response, toColleague).filter(({ id }) => id !== ownId);
    dispatch(
      addNamedPeople(
        found.map(({ id, name, photo, onlineState, presenceId }) => ({
          id,
          name,
          photo,
          ...(onlineState && { onlineState, presenceId }),
        })),
      ),
    );
    return sortByNameMatch(found, text);
  };

/** Returns the members of the room to which people are added. Empty unless the info panel has loaded them. */
function memberIds({ teamInfo, modals }: RootState): Set<number> {
  // The loaded team info may belong to another room than the modal. Its members would then mark
  // the wrong people as already added.
  const isSameRoom = teamInfo.teamId === Number(modals.addMembersModal.teamIdAddMembersModal);
  return new Set(isSameRoom ? teamInfo.members.list.map(({ id }) => id) : []);
}

export const searchUserAsync =
  (text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // If "an" is search 1 and "ann" is search 2, the late answer to "an" compares 1 with 2 and is
    // dropped.
    const asked = ++generation;
    const stillSignedIn = whileSignedIn(getState);
    const isCurrent = () => asked === generation && stillSignedIn();
    dispatch(setProgress(true));
    dispatch(setSearchingStatus('start'));
    try {
      const found = await dispatch(findColleagues(text));
      // `findColleagues` also returns an empty list after a sign-out. Without this check that list
      // would be shown as 'not_found'.
      if (!isCurrent()) return;
      const members = memberIds(getState());
      dispatch(setSearchingStatus(found.length > 0 ? 'found' : 'not_found'));
      dispatch(
        searchUsers(
          found.map(({ id, email }) => ({ id, isTeamMember: members.has(id), isGroup: false, detail: email ?? '' })),
        ),
      );
    } catch (failure) {
      if (!isCurrent()) return;
      dispatch(handleCommonErr(failure, '[Add MemberModel searchUserAsync]'));
      dispatch(searchUsers([]));
      dispatch(setSearchingStatus('failed'));
    } finally {
      // The early returns above also pass through here. An outdated search must leave the progress
      // indicator alone, because it now belongs to the newer search.
      if (isCurrent()) dispatch(setProgress(false));
    }
  };

/** Clears the results and ignores a search that is still running. */
export const dropSearch = (): AppThunk => (dispatch) => {
  generation += 1;
  dispatch(setProgress(false));
  dispatch(setSearchingStatus('idle'));
  dispatch(searchUsers([]));
};
