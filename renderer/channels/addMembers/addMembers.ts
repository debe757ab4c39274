import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import {
  addSelectedUser,
  removeSelectedUser,
  setTeamIdAddMembersModal,
  addMembersModalActionTypes as types,
} from '../../modals/addMembersModal';
import type { PickedEntries } from '../../modals/pickerEntries';
import { addNamedPeople } from '../../people/addNamedPeople';
import { tellOfUnusedAddresses } from '../../people/picker/tellOfUnusedAddresses';
import { updateTeamData } from '../../people/teams/teamDataSlice';
import { describeFailure, failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import type { ImportPerson } from '../../server/chatAdapters/records';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { openConvertToChannel } from '../changeChannel';
import { findChatIdByRoomId } from '../findChatIdByRoomId';
import { getMembersListAsync } from '../teamInfo/loadRoomMembers';
import { findColleagues } from './searchUserAsync';

type Id = string | number;

/** Without a value the dialog changes to the opposite of what it is. Either way it starts empty. */
export const toggleAddMembersModal =
  (open?: boolean): AppThunk =>
  (dispatch, getState) => {
    const toggle = open ?? !getState().modals.addMembersModal.isOpenAddmembersModal;
    dispatch({ type: types.TOGGLE_ADD_MEMBERS_MODAL, toggle });
  };

/** Opens the dialog that adds people to a room. */
export const initAddMembersModal =
  (roomId: Id): AppThunk =>
  (dispatch) => {
    dispatch(toggleAddMembersModal(true));
    dispatch(setTeamIdAddMembersModal(roomId));
  };

/** The addresses that are being looked up. */
const lookups = new Set<Promise<void>>();

/** Takes an address that was typed to its end: a colleague's stands for the colleague. */
export const addAddressAsync =
  (address: string): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(addSelectedUser({ id: address, name: address, isEmail: true, hasDefaultImage: true }));
    const lookup = dispatch(lookUpAddress(address)).finally(() => lookups.delete(lookup));
    lookups.add(lookup);
    return lookup;
  };

const lookUpAddress =
  (address: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const found = await dispatch(findColleagues(address));
      const colleague = found.find(({ email }) => email?.toLowerCase() === address.toLowerCase());
      if (!colleague || !getState().modals.addMembersModal.selectedUsers.has(address)) return;
      dispatch(removeSelectedUser(address));
      dispatch(addSelectedUser({ id: colleague.id, isGroup: false }));
    } catch (failure) {
      log.warn('[addMembers/address]', describeFailure(failure));
    }
  };

export const addImportedPeopleToAddMembers =
  (people: readonly ImportPerson[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const unknown = people.filter(({ id }) => !peopleById.has(id));
    dispatch(addNamedPeople(unknown.map(({ id, name }) => ({ id, name, photo: null }))));
    for (const { id } of people) dispatch(addSelectedUser({ id: Number(id), isGroup: false }));
  };

const countMembers =
  (roomId: Id, added: number): AppThunk =>
  (dispatch, getState) => {
    if (getState().navigation.showTeamInfoPanel) {
      void dispatch(getMembersListAsync());
      return;
    }
    const known = getState().teamData.teamById.get(roomId)?.memberCount ?? 0;
    dispatch(updateTeamData({ id: Number(roomId), memberCount: known + added }));
  };

/** The dialog has closed already: it comes back with the people that it had, and with what went wrong. */
const comeBack =
  (roomId: Id, selectedUsers: PickedEntries, error: string): AppThunk =>
  (dispatch, getState) => {
    if (getState().modals.addMembersModal.isOpenAddmembersModal) return;
    dispatch({ type: types.ADD_MEMBERS_FAILED, roomId, selectedUsers, error });
  };

interface PeopleToAdd {
  roomId: Id;
  userIds: readonly number[];
  /** What the dialog had, to have it again after a refusal. */
  selected: PickedEntries;
}

/** Adds people to a room. A group without room for them is asked to become a channel. */
export const addMembersAsync =
  ({ roomId, userIds, selected }: PeopleToAdd): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await chatService.addMembers(getState().auth.sessionId, roomId, { userIds });
      if (stillSignedIn()) dispatch(countMembers(roomId, userIds.length));
    } catch (failure) {
      if (!stillSignedIn()) return;
      const { code, message } = toServerRefusal(failure);
      if (code === 'group_full') {
        const refused = isPayload(failure) && Array.isArray(failure.user_ids) ? failure.user_ids.map(Number) : userIds;
        const chatId = findChatIdByRoomId(getState(), roomId) ?? '';
        dispatch(openConvertToChannel({ chatId, roomId, userIds: refused, reason: message }));
        return;
      }
      if (code && message) log.warn('[Add MemberModel addMembersAsync]', code);
      else dispatch(handleCommonErr(failure, '[Add MemberModel addMembersAsync]'));
      dispatch(comeBack(roomId, selected, failureWords(failure)));
    }
  };

let isWaiting = false;

/** Whoever is being looked up by their address belongs to them. */
const submitAfterLookups = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const roomOf = () => getState().modals.addMembersModal.teamIdAddMembersModal;
  const roomId = roomOf();
  if (isWaiting) return;
  isWaiting = true;
  await Promise.all(lookups);
  isWaiting = false;
  if (getState().modals.addMembersModal.isOpenAddmembersModal && roomOf() === roomId) dispatch(submitAddMembers());
};

/** Adds everybody whom the dialog has, and closes it at once. */
export const submitAddMembers = (): AppThunk => (dispatch, getState) => {
  if (lookups.size > 0) {
    void dispatch(submitAfterLookups());
    return;
  }
  const { selectedUsers: selected, teamIdAddMembersModal: roomId } = getState().modals.addMembersModal;
  const entries = [...selected.values()];
  const userIds = entries.filter(({ isGroup }) => isGroup === false).map(({ id }) => Number(id));
  const addresses = entries.filter(({ isGroup }) => isGroup !== false).map(({ id, name }) => name ?? String(id));
  if (addresses.length > 0) tellOfUnusedAddresses(addresses);
  if (userIds.length === 0 || roomId === null) return;
  dispatch(toggleAddMembersModal(false));
  void dispatch(addMembersAsync({ roomId, userIds, selected }));
};
