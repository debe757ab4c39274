/*
 * Copies a person's current online state and photo into the team info panel, the start-chat
 * dialogs and the add-members dialog. Each thunk takes the same small record, stops at once when
 * its view is closed, looks the person up by id, and dispatches only when a stored value differs.
 * Seeing the same values again therefore causes no store update.
 */
import { teamInfoActions } from '../channels/teamInfo/teamInfoSlice';
import type { AppThunk } from '../foundation/store/store';
import { addMembersModalActionTypes } from '../modals/addMembersModal';
import type { PickerEntry } from '../modals/pickerEntries';
import { startChatModalActionTypes } from '../modals/startChatModal';
import type { Person } from '../server/chatAdapters/records';

type Seen = Pick<Person, 'id' | 'onlineState' | 'photo'>;

/**
 * An undefined entry means that the person isn't in the list, so the answer is false and nothing
 * is dispatched. A missing photo does count as a difference here: an entry with a photo and a
 * record without one give true.
 */
const differs = (entry: Partial<Seen> | PickerEntry | undefined, { onlineState, photo }: Seen): boolean =>
  entry !== undefined && (entry.onlineState !== onlineState || entry.photo !== photo);

/** Three lists keep their own copies of people while they are open. Each function below updates one of these lists. */

export const updateTeamInfoPeopleData =
  ({ id, onlineState, photo }: Seen): AppThunk =>
  (dispatch, getState) => {
    const { navigation, teamInfo } = getState();
    if (!navigation.showTeamInfoPanel) return;
    const member = teamInfo.members.list.find((each) => each.id === id);
    // Unlike in `differs`, a record without a photo isn't a change by itself. If the online state
    // differs as well, the action is dispatched and carries the missing photo along.
    const isNew = member && (member.onlineState !== onlineState || (photo && member.photo !== photo));
    if (isNew) dispatch(teamInfoActions.memberSeen({ id, onlineState, photo }));
  };

export const updateStartChatModalPeopleData =
  (person: Seen): AppThunk =>
  (dispatch, getState) => {
    // Both dialogs are served from the same `recentConversations`, so one of them being open is
    // enough to go on.
    const { showStartChatModal, showCreateGroupChatModal, recentConversations } = getState().modals.startChatModal;
    if (!showStartChatModal && !showCreateGroupChatModal) return;
    const { id, onlineState, photo } = person;
    const entry = recentConversations.find((each) => each.id === id);
    if (differs(entry, person)) {
      dispatch({ type: startChatModalActionTypes.UPDATE_PRESENCE_AND_PHOTO, id, onlineState, photo });
    }
  };

export const updateAddMembersModalPeopleData =
  (person: Seen): AppThunk =>
  (dispatch, getState) => {
    const { isOpenAddmembersModal, searchResults } = getState().modals.addMembersModal;
    if (!isOpenAddmembersModal) return;
    const { id, onlineState, photo } = person;
    const entry = searchResults.find((each) => each.id === id);
    if (differs(entry, person)) {
      const type = addMembersModalActionTypes.ADD_MEMBERS_MODAL_UPDATE_PRESENCE_AND_PHOTO;
      dispatch({ type, id, onlineState, photo });
    }
  };
