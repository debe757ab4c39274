import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { selectChatId } from '../../navigation/selectChatId';
import { isFocusedRoom } from '../../notifications/notificationState';
import { removeChatIdFromOpened, updateChat } from './chatUpdates';

/** No chat is selected any more. Whoever works in an app stays there: a chat may be gone by somebody else's hand. */
const selectNone = (): AppThunk => (dispatch, getState) => {
  const { showAskAiPanel } = getState().navigation;
  dispatch(navigation.selectChat(''));
  // Any selection takes Ask AI out of the window's middle.
  if (showAskAiPanel) dispatch(navigation.openAskAiPanel(true));
};

/** Shows the chat beside the one that closes. That reads it, so somebody has to be looking. */
const selectNeighbour =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const ids = getState().chats.openChatIds;
    const at = ids.indexOf(chatId);
    const next = at === ids.length - 1 ? ids[at - 1] : ids[at + 1];
    if (ids.length < 2 || !next || !isFocusedRoom(getState(), chatId)) dispatch(selectNone());
    else dispatch(selectChatId(next));
  };

/** Takes a chat out of the open ones until something new happens in it. */
export const closeChat =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    chatCloseTimes.set(chatId);
    const { selectedChatId } = getState().navigation;
    // The panel is about the selected chat, and somebody may write in it.
    if (!selectedChatId || selectedChatId === chatId) dispatch(toggleTeamInfoPanel(false));
    if (selectedChatId === chatId) dispatch(selectNeighbour(chatId));
    dispatch(removeChatIdFromOpened(chatId));
    dispatch(updateChat({ id: chatId, isDirty: true }));
  };
