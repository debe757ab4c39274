import { handBackDraft } from '../../composer/drafts/handBackDraft';
import { editMessageAsyncTarnis } from '../../conversation/changes/editMessageAsyncTarnis';
import { catchUpOpenRoom } from '../../conversation/history/catchUpOpenRoom';
import { jumpToMessageInChat, jumpToServerMessageInChat } from '../../conversation/history/jumpToMessage';
import {
  getHistoryDataAsync,
  loadMoreHistoryDataAsync,
  refreshChatHistory,
} from '../../conversation/history/loadHistory';
import { sendFullAckMessage, sendFullAckOfSelectedChat, sendHalfAckMessage } from '../../conversation/reading/fullAck';
import { markAllConvsAsRead, markSingleConvAsRead } from '../../conversation/reading/markConversationsRead';
import {
  flushRoomRead,
  holdRoomRead,
  markRoomReadAsync,
  readRoomNow,
  releaseRoomRead,
} from '../../conversation/reading/readMarking';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { copyChatHistory } from '../copyChatHistory';
import { markReadFromNotification } from '../markReadFromNotification';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { clearChatSearch } from '../panel/clearChatSearch';
import { openCreateRoomGroupDialog } from '../roomGroups/roomGroupDialogThunks';
import { assignRoomGroupAsync } from '../roomGroups/roomGroupThunks';
import { takeRoom } from '../rooms/ingestRoom';
import { loadChatNavigationPanelDataAsync, refreshChats } from '../rooms/loadRoomList';
import { addTeamsAndPeopleFromRooms } from '../rooms/roomRows';
import '../joinRealtime';
import { openDraftsView } from '../views/openChatViews';
import { openReminderDialogAsync, remindMessageAsync } from '../views/saved/reminderThunks';
import { toggleSavedAsync } from '../views/saved/savedThunks';
import { markSelectedChatReadNow } from '../views/unreads/markChatReadNow';
import { addMessageIdToChat } from './addMessageIdToChat';
import { deleteChatAndMessageFromStore, loadCacheData } from './cachedChats';
import {
  addChat,
  addChats,
  addOpenChat,
  addPinnedList,
  chatPanelDeleteMessages,
  chatPanelReplaceMessageId,
  clearChatSearchResultsIds,
  clearChatSearchString,
  clearOpenedList,
  deleteChat,
  moveChatToFirstPosition,
  removeChatIdFromOpened,
  removeChatIdFromPinned,
  setChatSearchResultsProgress,
  setChatSearchString,
  setChatsAreDirty,
  setIsChatsListInProgress,
  setIsLockPinnedChats,
  setIsShowUnreadChats,
  setOpenedList,
  setProgress,
  swapPinnedChatIds,
  updateChat,
  updateChatByTeamId,
  updateChatIndicatorSetting,
  updateLastMessageID,
  updateMessageIdsToChat,
} from './chatUpdates';
import { clearAllOpenChats, closeChat } from './closeChat';
import { openChat, openTarnisDirectChat } from './openChat';
import { togglePinUnPin } from './pinChats';
import { selectChat } from './selectChat';

interface MessageEdit {
  messageId: string;
  teamId: string | number;
  newMessage: string;
}

/** Resolves to whether the server has the new text. */
const updateMessageAsync =
  ({ messageId, teamId, newMessage }: MessageEdit): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (getState().auth.conf.AllowEditChatMessages === false) {
      log.info('[chats Actions]: updateMessageAsync skipped (AllowEditChatMessages = false)');
      return false;
    }
    return dispatch(editMessageAsyncTarnis({ messageId, roomId: teamId, body: newMessage }));
  };

/** For the layers below, which reach the chats by name. Others import the single module. */
const ChatsActions = {
  addChat,
  addChats,
  getHistoryDataAsync,
  handBackDraft,
  loadMoreHistoryDataAsync,
  setProgress,
  addOpenChat,
  openChat,
  openDraftsView,
  openTarnisDirectChat,
  updateMessageIdsToChat,
  addMessageIdToChat,
  updateChat,
  togglePinUnPin,
  closeChat,
  clearAllOpenChats,
  chatPanelReplaceMessageId,
  refreshChatHistory,
  catchUpOpenRoom,
  sendFullAckMessage,
  sendHalfAckMessage,
  sendFullAckOfSelectedChat,
  markReadFromNotification,
  updateChatByTeamId,
  chatPanelDeleteMessages,
  selectChat,
  removeChatIdFromPinned,
  removeChatIdFromOpened,
  deleteChat,
  moveChatToFirstPosition,
  updateLastMessageID,
  setIsLockPinnedChats,
  swapPinnedChatIds,
  setOpenedList,
  setIsShowUnreadChats,
  markAllConvsAsRead,
  markSingleConvAsRead,
  markSelectedChatReadNow,
  refreshChats,
  setIsChatsListInProgress,
  setChatSearchString,
  clearChatSearchString,
  clearChatSearchResultsIds,
  setChatSearchResultsProgress,
  clearOpenedList,
  addPinnedList,
  loadChatNavigationPanelDataAsync,
  markRoomReadAsync,
  flushRoomRead,
  holdRoomRead,
  releaseRoomRead,
  readRoomNow,
  loadCacheData,
  deleteChatAndMessageFromStore,
  updateChatIndicatorSetting,
  setChatsAreDirty,
  updateMessageAsync,
  jumpToMessageInChat,
  jumpToServerMessageInChat,
  takeRoom,
  toggleSavedAsync,
  remindMessageAsync,
  openReminderDialogAsync,
  copyChatHistory,
  addTeamsAndPeopleFromRooms,
  clearChatSearch,
  setChatSearchScope: chatNavigationActions.setChatSearchScope,
  assignRoomGroupAsync,
  openCreateRoomGroupDialog,
};

declare module '../../foundation/lateBound' {
  interface LateBoundSlots {
    ChatsActions: typeof ChatsActions;
  }
}

lateBound.setChatsActions(ChatsActions);
