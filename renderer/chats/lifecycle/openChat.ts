import type { AskAiChatAccount } from '../../askAi/chat/toAskAiAgentPerson';
import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import { initUserProfileModal } from '../../modals/userProfileModal';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { getPeopleDataAsync } from '../../people/loadPeople';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import type { Chat } from '../../server/chatAdapters/records';
import { createChatRecord } from '../store/createChatRecord';
import { findMessageKeyByRoomAndTime } from '../store/messageKeys';
import { isNoteToSelfEnabled, noteToSelfChatId } from '../store/noteToSelf';
import { addChat, addChats, addOpenChat } from './chatUpdates';

type Id = string | number;

/** Opens a direct chat at once, even if the server has not created its room yet. `roomOfChat` requests the room. */
const openDirectChat =
  (userId: number, messageKey: string, fields: Partial<Chat> = {}): AppThunk =>
  (dispatch, getState) => {
    const chatId = toChatId(userId, false);
    const name = getState().peopleData.peopleById.get(userId)?.name;
    if (!getState().chats.byId.has(chatId)) {
      dispatch(addChats({ [chatId]: { ...createChatRecord(userId), name, ...fields } }));
    }
    if (!name) void dispatch(getPeopleDataAsync(userId));
    dispatch(addOpenChat(chatId));
    dispatch(selectChatId(chatId, messageKey));
  };

/**
 * Opens the user's chat with themselves. If the company has turned such chats off, only an existing chat can be opened.
 */
export const openNoteToSelf =
  (messageKey = ''): AppThunk =>
  (dispatch, getState) => {
    const { auth, chats } = getState();
    const chatId = noteToSelfChatId(auth.currentUserId);
    if (!chatId) return;
    if (!chats.byId.get(chatId)?.teamId && !isNoteToSelfEnabled(getState())) {
      log.info('[ChatPanel/noteToSelf] not offered: the company has Note to self off');
      return;
    }
    dispatch(openDirectChat(Number(auth.currentUserId), messageKey, { isNoteToSelf: true }));
  };

/** True for the account with which the assistant writes in chats, unless it already has a direct chat with the user. */
function isAskAi({ askAi, auth, chats }: RootState, userId: number): boolean {
  const account = auth.conf.AskAiChatAccount as AskAiChatAccount | null | undefined;
  return askAi.available && userId === Number(account?.id) && !chats.byId.get(toChatId(userId, false))?.teamId;
}

/** Opens the direct chat with a user, and creates it if necessary. For the assistant, opens Ask AI instead. */
export const openTarnisDirectChat =
  (userId: Id, messageKey = ''): AppThunk =>
  (dispatch, getState) => {
    const id = Number(userId);
    if (id === Number(getState().auth.currentUserId)) dispatch(openNoteToSelf(messageKey));
    else if (isAskAi(getState(), id)) dispatch(navigationSliceActions.openAskAiPanel(true));
    else if (id) dispatch(openDirectChat(id, messageKey));
    else log.error('[chat panel action openTarnisDirectChat]', 'Invalid user id');
  };

/**
 * Opens a group by its room ID, or a direct chat by the ID of the other user. To open the chat at a message, pass
 * `messageKey`, or `roomId` and `createdAt`.
 */
export const openChat =
  (id: Id, isGroupChat: boolean, messageKey = '', roomId?: Id, createdAt?: Id): AppThunk =>
  (dispatch, getState) => {
    if (!selectChatAppAccessible(getState())) {
      // The signed-in user has no access to chats. So a direct chat opens the other user's profile instead, and a group
      // opens nothing.
      if (!isGroupChat) dispatch(initUserProfileModal(id));
      return;
    }
    const anchor = findMessageKeyByRoomAndTime(getState(), roomId, createdAt) ?? messageKey;
    if (!isGroupChat) {
      dispatch(openTarnisDirectChat(id, anchor));
      return;
    }
    const chatId = toChatId(id, true);
    const { chats, teamData } = getState();
    if (!chats.byId.has(chatId)) {
      dispatch(addChat(id, { isGroupChat, isShowChat: !chats.isShowOnlyUnreadChats }));
    }
    if (!teamData.teamById.has(id)) void dispatch(refreshRoom(id));
    const isListed = [...chats.openChatIds, ...chats.pinnedChatIds].includes(chatId);
    if (!isListed) dispatch(addOpenChat(chatId));
    dispatch(selectChatId(chatId, anchor));
  };
