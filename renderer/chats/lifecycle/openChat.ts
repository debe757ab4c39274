import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import { initUserProfileModal } from '../../modals/userProfileModal';
import { selectChatId } from '../../navigation/selectChatId';
import { getPeopleDataAsync } from '../../people/loadPeople';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import type { Chat } from '../../server/chatAdapters/records';
import { createChatRecord } from '../store/createChatRecord';
import { findMessageKeyByRoomAndTime } from '../store/messageKeys';
import { isNoteToSelfEnabled, noteToSelfChatId } from '../store/noteToSelf';
import { addChat, addChats, addOpenChat } from './chatUpdates';

type Id = string | number;

/** A direct chat is open at once, also with somebody whose room the server has yet to make: `roomOfChat` asks for it. */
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

/** Opens the person's chat with themselves, where the company has that. */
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

/** Opens the chat with a person, whether there has been one or not. */
export const openTarnisDirectChat =
  (userId: Id, messageKey = ''): AppThunk =>
  (dispatch, getState) => {
    const id = Number(userId);
    if (id === Number(getState().auth.currentUserId)) dispatch(openNoteToSelf(messageKey));
    else if (id) dispatch(openDirectChat(id, messageKey));
    else log.error('[chat panel action openTarnisDirectChat]', 'Invalid user id');
  };

/** Opens a chat by its room, or by the other person. A message is named by its key, or by its time in the room. */
export const openChat =
  (id: Id, isGroupChat: boolean, messageKey = '', roomId?: Id, createdAt?: Id): AppThunk =>
  (dispatch, getState) => {
    if (!selectChatAppAccessible(getState())) {
      // There is no view to open; of a person their card tells.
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
