import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import { selectChatId } from '../../navigation/selectChatId';
import { whileAwaited } from '../../navigation/whileAwaited';
import { tellFailure } from '../../people/tellFailure';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import { chatService } from '../../server/chatService/chatService';
import { ingestRoom } from '../rooms/ingestRoom';
import { chatDisplayName } from '../store/chatDisplayName';
import { findMessageKeyByRoomAndTime } from '../store/messageKeys';
import { isNoteToSelfEnabled, noteToSelfChatId } from '../store/noteToSelf';
import { addChat, addOpenChat } from './chatUpdates';

type Id = string | number;

const show =
  (chatId: string, messageKey: string): AppThunk =>
  (dispatch) => {
    dispatch(addOpenChat(chatId));
    dispatch(selectChatId(chatId, messageKey));
  };

interface DirectChat {
  chatId: string;
  messageKey: string;
  /** For the log. */
  tag: string;
  askForRoom: () => Promise<unknown>;
}

/** Opens a direct chat; the server is asked for its room when the page has not met it yet. */
const openDirectChat =
  ({ chatId, messageKey, tag, askForRoom }: DirectChat): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const bringUp = whileAwaited(getState);
    try {
      if (!getState().chats.byId.get(chatId)?.teamId) {
        const room = await askForRoom();
        if (!stillSignedIn()) return;
        if (dispatch(ingestRoom(room)) !== chatId) throw new Error('Invalid room response');
      }
      bringUp(chatDisplayName(getState(), getState().chats.byId.get(chatId)), () => dispatch(show(chatId, messageKey)));
    } catch (failure) {
      if (stillSignedIn()) dispatch(tellFailure(failure, `[chat panel action ${tag}]`));
    }
  };

/** Opens the person's chat with themselves, where the company has that. */
export const openNoteToSelf =
  (messageKey = ''): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, chats } = getState();
    const chatId = noteToSelfChatId(auth.currentUserId);
    if (!chatId) return;
    if (!chats.byId.get(chatId)?.teamId && !isNoteToSelfEnabled(getState())) {
      log.info('[ChatPanel/noteToSelf] not offered: the company has Note to self off');
      return;
    }
    const askForRoom = () => chatService.openNoteToSelf(auth.sessionId);
    await dispatch(openDirectChat({ chatId, messageKey, tag: 'openNoteToSelf', askForRoom }));
  };

/** Opens the chat with a person, whether there has been one or not. */
const openTarnisDirectChat =
  (userId: Id, messageKey = ''): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    if (String(userId) === String(currentUserId)) {
      await dispatch(openNoteToSelf(messageKey));
      return;
    }
    const id = Number(userId);
    const askForRoom = async () => {
      if (!id) throw new Error('Invalid user id');
      return chatService.createRoom(sessionId, { roomType: 'direct', memberUserIds: [id] });
    };
    const chatId = toChatId(id, false);
    await dispatch(openDirectChat({ chatId, messageKey, tag: 'openTarnisDirectChat', askForRoom }));
  };

/** Opens a chat by its room, or by the other person. A message is named by its key, or by its time in the room. */
export const openChat =
  (id: Id, isGroupChat: boolean, messageKey = '', roomId?: Id, createdAt?: Id): AppThunk =>
  (dispatch, getState) => {
    const anchor = findMessageKeyByRoomAndTime(getState(), roomId, createdAt) ?? messageKey;
    if (!isGroupChat) {
      void dispatch(openTarnisDirectChat(id, anchor));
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
