import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import {
  addSelectedUser,
  removeSelectedUser,
  setTeamIdAddMembersModal,
  addMembersModalActionTypes as types,
} from '../../modals/addMembersModal';
import type { PickedEntries } from '../../modals/pickerEntries';
import { addNamedPeople } from '../../people/addNamedPeople';
import { addressesLookedUp, areAddressesLookedUp, lookUpAddress } from '../../people/picker/addressLookups';
import { showUnusedAddresses } from '../../people/picker/showUnusedAddresses';
import { updateTeamData } from '../../people/teams/teamDataSlice';
import { failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import type { ImportPerson } from '../../server/chatAdapters/records';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { openConvertToChannel } from '../changeChannel';
import { memberIdsOf } from '../memberIdsOf';
import { getMembersListAsync } from '../teamInfo/loadRoomMembers';

type Id = string | number;

/** Changes whenever the dialog opens or closes, so that results for an earlier dialog can be ignored. */
let openings = 0;
/**
 * The value of `openings` at a click on "Add" that is still waiting for typed email addresses to be looked up.
 * Otherwise null.
 */
let waitingIn: number | null = null;

/**
 * Opens or closes the dialog, and always clears its fields. Without a value, closes an open dialog and opens a closed
 * one.
 */
export const toggleAddMembersModal =
  (open?: boolean): AppThunk =>
  (dispatch, getState) => {
    const toggle = open ?? !getState().modals.addMembersModal.isOpenAddmembersModal;
    openings += 1;
    dispatch({ type: types.TOGGLE_ADD_MEMBERS_MODAL, toggle });
  };

export const initAddMembersModal =
  (roomId: Id): AppThunk =>
  (dispatch) => {
    dispatch(toggleAddMembersModal(true));
    dispatch(setTeamIdAddMembersModal(roomId));
  };

/** Adds a typed email address to the selection. If it belongs to a colleague, the colleague is selected instead. */
export const addAddressAsync =
  (address: string): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    dispatch(addSelectedUser({ id: address, name: address, isEmail: true, hasDefaultImage: true }));
    return dispatch(
      lookUpAddress(address, (id) => {
        if (!getState().modals.addMembersModal.selectedUsers.has(address)) return;
        dispatch(removeSelectedUser(address));
        dispatch(addSelectedUser({ id, isGroup: false }));
      }),
    );
  };

export const addImportedPeopleToAddMembers =
  (people: readonly ImportPerson[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const unknown = people.filter(({ id }) => !peopleById.has(id));
    dispatch(addNamedPeople(unknown.map(({ id, name }) => ({ id, name, photo: null }))));
    for (const { id } of people) dispatch(addSelectedUser({ id: Number(id), isGroup: false }));
  };

const memberCountOf = ({ teamData }: RootState, roomId: Id) => teamData.teamById.get(roomId)?.memberCount ?? 0;

/** Updates the number of members after people were added. `before` is the number before the request. */
const countMembers =
  (roomId: Id, before: number, added: number): AppThunk =>
  (dispatch, getState) => {
    const { navigation, teamInfo } = getState();
    if (navigation.showTeamInfoPanel && teamInfo.teamId === Number(roomId)) {
      void dispatch(getMembersListAsync());
      return;
    }
    // The room may have been reloaded during the request. Its number then already includes the new members.
    if (memberCountOf(getState(), roomId) !== before) return;
    dispatch(updateTeamData({ id: Number(roomId), memberCount: before + added }));
  };

/** Opens the dialog again after an error, with the same people and the error message. */
const comeBack =
  (roomId: Id, selectedUsers: PickedEntries, error: string): AppThunk =>
  (dispatch, getState) => {
    // The user has already opened the dialog again and is selecting other people. That selection must stay, so the
    // error is shown in a toast.
    if (getState().modals.addMembersModal.isOpenAddmembersModal) showToast(error, 'error');
    else dispatch({ type: types.ADD_MEMBERS_FAILED, roomId, selectedUsers, error });
  };

interface PeopleToAdd {
  roomId: Id;
  userIds: readonly number[];
  /** The dialog's selection, which is restored after an error. */
  selected: PickedEntries;
}

/**
 * Adds people to a room. If the response was lost, checks whether they are members now, so that no false error is
 * shown.
 */
async function addPeople(token: string | null, { roomId, userIds }: PeopleToAdd): Promise<void> {
  try {
    await chatService.addMembers(token, roomId, { userIds });
  } catch (failure) {
    const present = isRefused(failure) ? [] : await memberIdsOf(token, roomId).catch(() => []);
    if (!userIds.every((id) => present.includes(id))) throw failure;
  }
}

/** Adds people to a room. If a group is full, offers to convert it to a channel. */
const addMembersAsync =
  (people: PeopleToAdd): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { roomId, userIds, selected } = people;
    const stillSignedIn = whileSignedIn(getState);
    const before = memberCountOf(getState(), roomId);
    try {
      await addPeople(getState().auth.sessionId, people);
      if (stillSignedIn()) dispatch(countMembers(roomId, before, userIds.length));
    } catch (failure) {
      if (!stillSignedIn()) return;
      const { code, message } = toServerRefusal(failure);
      // Offers to convert the full group to a channel, unless the user is already converting another group.
      if (code === 'group_full' && !getState().channels.convert) {
        const refused = isPayload(failure) && Array.isArray(failure.user_ids) ? failure.user_ids.map(Number) : userIds;
        dispatch(openConvertToChannel({ roomId, userIds: refused, reason: message }));
        return;
      }
      if (code && message) log.warn('[Add MemberModel addMembersAsync]', code);
      else dispatch(handleCommonErr(failure, '[Add MemberModel addMembersAsync]'));
      dispatch(comeBack(roomId, selected, failureWords(failure)));
    }
  };

/**
 * Waits until all typed email addresses have been looked up, because the people to whom they belong must be added too.
 */
const submitAfterLookups = (): AppThunk<Promise<void>> => async (dispatch) => {
  const own = openings;
  if (waitingIn === own) return;
  waitingIn = own;
  await addressesLookedUp();
  if (waitingIn === own) waitingIn = null;
  if (own === openings) dispatch(submitAddMembers());
};

/**
 * Adds all selected people and closes the dialog without waiting for the response. Waits only until typed email
 * addresses have been looked up.
 */
export const submitAddMembers = (): AppThunk => (dispatch, getState) => {
  if (!areAddressesLookedUp()) {
    void dispatch(submitAfterLookups());
    return;
  }
  const { selectedUsers: selected, teamIdAddMembersModal: roomId } = getState().modals.addMembersModal;
  const entries = [...selected.values()];
  const userIds = entries.filter(({ isGroup }) => isGroup === false).map(({ id }) => Number(id));
  const addresses = entries.filter(({ isGroup }) => isGroup !== false).map(({ id, name }) => name ?? String(id));
  if (addresses.length > 0) showUnusedAddresses(addresses);
  if (userIds.length === 0 || roomId === null) return;
  dispatch(toggleAddMembersModal(false));
  void dispatch(addMembersAsync({ roomId, userIds, selected }));
};
