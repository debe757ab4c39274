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
    // Asked for once more, as in the tray's menu, it keeps what is chosen in it.
    if (open && isOpen) return;
    forgetRecentConversations();
    dispatch({ type, toggle: open ?? !isOpen });
  };

/** Opens or closes the dialog that starts a chat; without a value it changes to the opposite of what it is. */
export const toggleStartChatModal = toggles(types.TOGGLE_START_CHAT_MODAL, 'showStartChatModal');

/** The same for the dialog that changes a group. */
export const toggleCreateGroupChatModal = toggles(types.TOGGLE_CREATE_GROUP_CHAT_MODAL, 'showCreateGroupChatModal');

/** Opens the settings of a group, or of a channel by its name. */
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
    // Until the server has answered.
    dispatch({ type: types.SET_SETTINGS, settings: groupSettingsOf(chat?.permissionCodes) });
    void dispatch(getSettingsAsync(roomId));
  };
