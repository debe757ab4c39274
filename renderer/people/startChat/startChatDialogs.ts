import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk } from '../../foundation/store/store';
import {
  changeTeamProfilePic,
  type GroupIcon,
  setIconProps,
  startChatModalActionTypes as types,
} from '../../modals/startChatModal';
import { getSettingsAsync } from './editGroup';
import { groupSettingsOf } from './groupChatSettingsTable';
import { forgetRecentConversations } from './recentConversations';

const toggles =
  (type: string, shown: 'showStartChatModal' | 'showCreateGroupChatModal') =>
  (open?: boolean): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().modals.startChatModal[shown];
    // If the user chooses "New message" in the tray menu while the dialog is open, the chosen people must stay.
    if (open && isOpen) return;
    forgetRecentConversations();
    dispatch({ type, toggle: open ?? !isOpen });
  };

/** Opens or closes the dialog that starts a chat. Without an argument, toggles it. */
export const toggleStartChatModal = toggles(types.TOGGLE_START_CHAT_MODAL, 'showStartChatModal');

/** Opens or closes the dialog that edits a group. Without an argument, toggles it. */
export const toggleCreateGroupChatModal = toggles(types.TOGGLE_CREATE_GROUP_CHAT_MODAL, 'showCreateGroupChatModal');

/** Opens the settings of a group or channel. `name` is empty for a group. */
export const initgroupChatEditModal =
  (name: string, roomId: number): AppThunk =>
  (dispatch, getState) => {
    const team = getState().teamData.teamById.get(roomId);
    const chat = findChatByRoomId(getState(), roomId);
    dispatch(toggleCreateGroupChatModal(true));
    dispatch({ type: types.SET_CREATE_CHAT_MODAL_TYPE, createChatModalType: 'edit' });
    dispatch({ type: types.SET_TEAM_NAME, teamName: name });
    dispatch({ type: types.SET_TEAMID_EDIT_GROUP_CHAT_MODAL, teamIdEditGroupChatModal: roomId });
    dispatch(changeTeamProfilePic(team?.photo ?? ''));
    dispatch(setIconProps((team?.iconProps as GroupIcon | null | undefined) ?? null));
    // Shows the last known settings until the server has sent the current ones.
    dispatch({ type: types.SET_SETTINGS, settings: groupSettingsOf(chat?.permissionCodes) });
    void dispatch(getSettingsAsync(roomId));
  };
