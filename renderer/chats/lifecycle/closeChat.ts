import { fileUploadActions } from '../../composer/uploads/fileUploadActions';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { selectChatId } from '../../navigation/selectChatId';
import { isRoomInFront } from '../../notifications/notificationState';
import { getLocalPref } from '../../preferences/localPref';
import { isUserAtWindow } from '../../realtime/presence/userActivity';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { isSilenced } from '../store/unreadRules';
import { removeChatIdFromOpened, updateChat } from './chatUpdates';

/**
 * Deselects a chat, for example because somebody has deleted it. Ask AI and the notepad stay open, because the user may
 * be busy there.
 */
const selectNone = (): AppThunk => (dispatch, getState) => {
  const { showAskAiPanel } = getState().navigation;
  dispatch(navigation.selectChat(''));
  // Opens Ask AI again, which `selectChat` has just closed, because the user may be busy there.
  if (showAskAiPanel) dispatch(navigation.openAskAiPanel(true));
};

/**
 * Returns false for archived chats, and for silenced ones (`isSilenced`) if the user hides muted chats. The list shows
 * such chats only while they are selected.
 */
const hasRow = (chat: Chat | undefined): boolean =>
  chat !== undefined && !chat.archived && !(getLocalPref().hideMutedChats && isSilenced(chat));

/** Returns true when the list shows both chats in the same section. */
const isSameSection = (one: Chat | undefined, other: Chat | undefined): boolean =>
  one?.roomGroupId || other?.roomGroupId
    ? one?.roomGroupId === other?.roomGroupId
    : isChannelChat(one) === isChannelChat(other);

/**
 * Selects the next chat of the same section, so that the list doesn't jump, or a chat of another section if there is
 * none. Selecting a chat marks it as read, so none is selected if the user isn't looking at the conversation.
 */
const selectNeighbour =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { byId, openChatIds } = getState().chats;
    const listed = openChatIds.filter((id) => id === chatId || hasRow(byId.get(id)));
    const nearby = listed.filter((id) => isSameSection(byId.get(id), byId.get(chatId)));
    const ids = nearby.length > 1 ? nearby : listed;
    const at = ids.indexOf(chatId);
    const next = at === ids.length - 1 ? ids[at - 1] : ids[at + 1];
    const isWatched = isRoomInFront(getState(), chatId) && isUserAtWindow();
    if (ids.length < 2 || !next || !isWatched) dispatch(selectNone());
    else dispatch(selectChatId(next));
  };

/** Removes a chat from the list of open chats until it gets a new message. */
export const closeChat =
  (chatId: string, changeSelection = true): AppThunk =>
  (dispatch, getState) => {
    chatCloseTimes.set(chatId);
    const { selectedChatId } = getState().navigation;
    // If another chat than the selected one is closed, the info panel stays open, because the user may be typing in it.
    if (!selectedChatId || selectedChatId === chatId) dispatch(toggleTeamInfoPanel(false));
    if (changeSelection && selectedChatId === chatId) dispatch(selectNeighbour(chatId));
    if (getState().fileUpload[chatId]?.isUploading) dispatch(fileUploadActions.cancelUploads(chatId));
    dispatch(removeChatIdFromOpened(chatId));
    dispatch(updateChat({ id: chatId, isDirty: true }));
  };

/** Closes the open chats that have been read. */
export const clearAllOpenChats = (): AppThunk => (dispatch, getState) => {
  const { chats, navigation: shown } = getState();
  if (chats.openChatIds.includes(shown.selectedChatId)) dispatch(selectNone());
  for (const id of chats.openChatIds) {
    if (chats.byId.get(id)?.isFullAckReceived) dispatch(closeChat(id, false));
  }
};
