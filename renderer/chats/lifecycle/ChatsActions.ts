/*
 * Gathers the chat actions of many modules into one object and hands it to `lateBound` as soon as
 * this module is loaded, so that code which can't import the actions can still call them. Two
 * actions are made here: an edit that first checks the `AllowEditChatMessages` setting, and a
 * reaction call that chooses between adding and removing. Neither talks to the server itself; both
 * pass their arguments on to the conversation code. The bare import of `joinRealtime` runs its
 * `onRealtime` registrations, so loading this module also connects the chats to the realtime
 * events.
 */
import { saveLeftRoomDraft } from '../../composer/drafts/saveLeftRoomDraft';
import { editMessageAsyncTarnis } from '../../conversation/changes/editMessageAsyncTarnis';
import { catchUpOpenRoom } from '../../conversation/history/catchUpOpenRoom';
import { jumpToMessageInChat, jumpToServerMessageInChat } from '../../conversation/history/jumpToMessage';
import {
  getHistoryDataAsync,
  loadMoreHistoryDataAsync,
  refreshChatHistory,
} from '../../conversation/history/loadHistory';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../../conversation/reactions/messageReactions';
import { sendFullAckMessage, sendFullAckOfSelectedChat, sendHalfAckMessage } from '../../conversation/reading/fullAck';
import { markAllConvsAsRead, markSingleConvAsRead } from '../../conversation/reading/markConversationsRead';
import { flushRoomRead, markRoomReadAsync, readRoomNow } from '../../conversation/reading/readMarking';
import { holdRoomRead, releaseRoomRead } from '../../conversation/reading/unreadMarks';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { copyChatHistory } from '../copyChatHistory';
import { markReadFromNotification } from '../markReadFromNotification';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { clearChatSearch } from '../panel/clearChatSearch';
import { openCreateRoomGroupDialog } from '../roomGroups/roomGroupDialogThunks';
import { assignRoomGroupAsync } from '../roomGroups/roomGroupThunks';
import { upsertRoom } from '../rooms/ingestRoom';
import { loadChatNavigationPanelDataAsync, refreshChats } from '../rooms/loadRoomList';
import { addTeamsAndPeopleFromRooms } from '../rooms/roomRows';
import { searchChatsAsync } from '../search/searchChatsAsync';
import '../joinRealtime';
import { openDraftsView } from '../views/openChatViews';
import { openReminderDialogAsync, remindMessageAsync } from '../views/saved/reminderThunks';
import { toggleSavedAsync } from '../views/saved/savedThunks';
import { markSelectedChatReadNow } from '../views/unreads/markChatReadNow';
import { addMessageIdToChat } from './addMessageIdToChat';
import { deleteChatAndMessageFromStore, loadCacheData } from './cachedChats';
import * as chatUpdates from './chatUpdates';
import { clearAllOpenChats, closeChat } from './closeChat';
import { openChat, openTarnisDirectChat } from './openChat';
import { togglePinUnPin } from './pinChats';
import { roomOfChat } from './roomOfChat';
import { selectChat } from './selectChat';

interface MessageEdit {
  messageId: string;
  teamId: string | number;
  newMessage: string;
  awaitedMention?: string;
}

/** Changes the text of a message. Resolves to true when the server has saved the new text. */
const updateMessageAsync =
  ({ messageId, teamId, newMessage, awaitedMention }: MessageEdit): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Only an explicit `false` blocks the edit. If the setting is missing from the configuration,
    // the edit goes on.
    if (getState().auth.conf.AllowEditChatMessages === false) {
      log.info('[chats Actions]: updateMessageAsync skipped (AllowEditChatMessages = false)');
      return false;
    }
    // The room id arrives as `teamId` and is passed on as `roomId`. The caller gets the result of
    // the edit thunk unchanged.
    return dispatch(editMessageAsyncTarnis({ messageId, roomId: teamId, body: newMessage, awaitedMention }));
  };

type Id = string | number;

/**
 * Returns what the chosen function returns, and dispatches nothing itself. Only the mode 'remove'
 * removes a reaction; no mode, or any other text, adds one. The fourth argument is ignored, but it
 * must stay, because `messageId` and `mode` are found by their position after it.
 */
const sendReactionAsync = (userId: Id, roomId: Id, reaction: string, _: unknown, messageId: string, mode?: string) =>
  (mode === 'remove' ? removeReactionAsyncTarnis : addReactionAsyncTarnis)({ messageId, userId, reaction, roomId });

/**
 * Lower layers can't import these actions, so they call them through `lateBound`. Other modules import the functions
 * directly.
 */
const ChatsActions = {
  ...chatUpdates,
  getHistoryDataAsync,
  loadMoreHistoryDataAsync,
  openChat,
  openTarnisDirectChat,
  roomOfChat,
  addMessageIdToChat,
  togglePinUnPin,
  closeChat,
  clearAllOpenChats,
  refreshChatHistory,
  catchUpOpenRoom,
  sendFullAckMessage,
  sendHalfAckMessage,
  sendFullAckOfSelectedChat,
  markReadFromNotification,
  copyChatHistory,
  sendReactionAsync,
  selectChat,
  markAllConvsAsRead,
  markSingleConvAsRead,
  refreshChats,
  searchChatsAsync,
  loadChatNavigationPanelDataAsync,
  markRoomReadAsync,
  flushRoomRead,
  holdRoomRead,
  releaseRoomRead,
  readRoomNow,
  loadCacheData,
  deleteChatAndMessageFromStore,
  updateMessageAsync,
  jumpToMessageInChat,
  jumpToServerMessageInChat,
  saveLeftRoomDraft,
  openDraftsView,
  markSelectedChatReadNow,
  upsertRoom,
  toggleSavedAsync,
  remindMessageAsync,
  openReminderDialogAsync,
  addTeamsAndPeopleFromRooms,
  clearChatSearch,
  setChatSearchScope: chatNavigationActions.setChatSearchScope,
  assignRoomGroupAsync,
  openCreateRoomGroupDialog,
};

/**
 * Adds the slot to the type of `lateBound`. The type is taken from the object itself, so an action
 * added to `ChatsActions` is known to the callers without a second declaration.
 */
declare module '../../foundation/lateBound' {
  interface LateBoundSlots {
    ChatsActions: typeof ChatsActions;
  }
}

// Runs once, when the module is loaded. Code that reads the slot must run after that.
lateBound.setChatsActions(ChatsActions);
