import { fileUploadActions } from '../../composer/uploads/fileUploadActions';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { selectChatId } from '../../navigation/selectChatId';
import { isRoomInFront } from '../../notifications/notificationState';
import { getLocalPref } from '../../preferences/localPref';
import { isPersonAtWindow } from '../../realtime/presence/personThere';
import type { Chat } from '../../server/chatAdapters/records';
import { isSilenced } from '../store/unreadRules';
import { removeChatIdFromOpened, updateChat } from './chatUpdates';

/** No chat is selected any more. Whoever works in an app stays there: a chat may be gone by somebody else's hand. */
const selectNone = (): AppThunk => (dispatch, getState) => {
  const { showAskAiPanel } = getState().navigation;
  dispatch(navigation.selectChat(''));
  // Any selection takes Ask AI out of the window's middle.
  if (showAskAiPanel) dispatch(navigation.openAskAiPanel(true));
};

/** Archived chats, and muted ones that the person hides, have a row only while they are open. */
const hasRow = (chat: Chat | undefined): boolean =>
  chat !== undefined && !chat.archived && !(getLocalPref().hideMutedChats && isSilenced(chat));

/** Shows the chat beside the one that closes. That reads it, so somebody has to be looking. */
const selectNeighbour =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { byId, openChatIds } = getState().chats;
    const ids = openChatIds.filter((id) => id === chatId || hasRow(byId.get(id)));
    const at = ids.indexOf(chatId);
    const next = at === ids.length - 1 ? ids[at - 1] : ids[at + 1];
    const isWatched = isRoomInFront(getState(), chatId) && isPersonAtWindow();
    if (ids.length < 2 || !next || !isWatched) dispatch(selectNone());
    else dispatch(selectChatId(next));
  };

/** Takes a chat out of the open ones until something new happens in it. */
export const closeChat =
  (chatId: string, changeSelection = true): AppThunk =>
  (dispatch, getState) => {
    chatCloseTimes.set(chatId);
    const { selectedChatId } = getState().navigation;
    // The panel is about the selected chat, and somebody may write in it.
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
