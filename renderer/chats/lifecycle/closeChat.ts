import { cancelUploads } from '../../composer/uploads/fileUploadActions';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { selectChatId } from '../../navigation/selectChatId';
import { removeChatIdFromOpened, updateChat } from './chatUpdates';

/** Shows the chat beside the one that closes, unless something else lies over the conversation. */
const selectNeighbour =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats, chatViews, channels } = getState();
    const ids = chats.openChatIds;
    const at = ids.indexOf(chatId);
    const next = at === ids.length - 1 ? ids[at - 1] : ids[at + 1];
    const isCovered = chatViews?.open || channels.browse.open;
    if (isCovered || ids.length < 2 || !next) dispatch(navigation.selectChat(''));
    else dispatch(selectChatId(next));
  };

/** Takes a chat out of the open ones until something new happens in it. */
export const closeChat =
  (chatId: string, changeSelection = true): AppThunk =>
  (dispatch, getState) => {
    chatCloseTimes.set(chatId);
    dispatch(toggleTeamInfoPanel(false));
    if (getState().fileUpload[chatId]?.isUploading) dispatch(cancelUploads(chatId));
    if (changeSelection && getState().navigation.selectedChatId === chatId) dispatch(selectNeighbour(chatId));
    dispatch(removeChatIdFromOpened(chatId));
    dispatch(updateChat({ id: chatId, isDirty: true }));
  };

/** Closes the open chats that have been read. */
export const clearAllOpenChats = (): AppThunk => (dispatch, getState) => {
  const { chats, navigation: shown } = getState();
  if (chats.openChatIds.includes(shown.selectedChatId)) dispatch(navigation.selectChat(''));
  for (const id of chats.openChatIds) {
    if (chats.byId.get(id)?.isFullAckReceived) dispatch(closeChat(id, false));
  }
};
