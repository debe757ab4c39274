import { handBackDraft } from '../../composer/drafts/handBackDraft';
import { editMessageAsyncTarnis } from '../../conversation/changes/editMessageAsyncTarnis';
import { refreshChatHistory } from '../../conversation/history/loadHistory';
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
import { loadChatNavigationPanelDataAsync } from '../rooms/loadRoomList';
import { addTeamsAndPeopleFromRooms } from '../rooms/roomRows';
import '../joinRealtime';
import { openDraftsView } from '../views/openChatViews';
import { openReminderDialogAsync, remindMessageAsync } from '../views/saved/reminderThunks';
import { toggleSavedAsync } from '../views/saved/savedThunks';
import { markSelectedChatReadNow } from '../views/unreads/markChatReadNow';
import { addMessageIdToChat } from './addMessageIdToChat';
import { deleteChatAndMessageFromStore } from './cachedChats';
import { closeChat } from './closeChat';
import { openChat } from './openChat';
import { togglePinUnPin } from './pinChats';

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
  handBackDraft,
  openChat,
  openDraftsView,
  addMessageIdToChat,
  togglePinUnPin,
  closeChat,
  refreshChatHistory,
  markReadFromNotification,
  markSelectedChatReadNow,
  loadChatNavigationPanelDataAsync,
  deleteChatAndMessageFromStore,
  updateMessageAsync,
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
