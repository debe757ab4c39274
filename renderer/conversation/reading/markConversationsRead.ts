import { setIsShowUnreadChats } from '../../chats/lifecycle/chatUpdates';
import { readChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showRead } from '../../chats/store/unreadState';
import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { showFailure } from '../../people/showFailure';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { confirmMessageAsync } from '../changes/confirmMessageAsync';
import { markedUnreadRooms } from '../store/markedUnreadRooms';
import { readImportantMessages } from './readImportantMessages';

export const markAllConvsAsRead = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const asked = nextRequestNumber();
  // "Mark all as read" also applies to rooms that the user has marked as unread, even if the server doesn't know about
  // that mark yet.
  const held = [...markedUnreadRooms];
  markedUnreadRooms.clear();
  try {
    const response = await chatService.markAllRoomsRead(getState().auth.sessionId);
    if (!stillSignedIn()) return;
    const rooms = Array.isArray(response?.room_ids) ? response.room_ids : [];
    for (const room of rooms) {
      const id = findChatByRoomId(getState(), room)?.id;
      // A chat stays unread if new messages have arrived since the user chose "Mark all as read".
      if (id && !readChatOverlay(id, asked)?.isUnread) dispatch(showRead(id));
    }
    // Removes the read chats from the list if it shows only unread ones.
    if (getState().chats.isShowOnlyUnreadChats) dispatch(setIsShowUnreadChats(true));
  } catch (failure) {
    if (!stillSignedIn()) return;
    for (const room of held) markedUnreadRooms.add(room);
    log.error(`[chats Actions]: markAllConvsAsRead ${(failure as Error)?.message}`);
    dispatch(showFailure(failure, '[chat panel markAllConvsAsRead]'));
  }
};

interface Unconfirmed {
  id: number;
  isImportant: boolean;
}

/**
 * Returns the messages that the user still has to confirm: the chat's important messages, and loaded messages with a
 * read receipt.
 */
async function findUnconfirmed(
  { auth, messages }: RootState,
  { teamId, messageIds, hasImportantMessages }: Chat,
): Promise<Unconfirmed[]> {
  const loaded = messageIds.map((key) => messages.byId.get(key));
  const receipts = loaded.filter((message) => message?.isReadReceipt && !message.markAsAcked);
  const toMe = receipts.filter((message) => String(message?.userId) !== String(auth.currentUserId));
  const waiting = toMe.flatMap((message) => (message?.serverId ? [{ id: message.serverId, isImportant: false }] : []));
  if (!hasImportantMessages || !teamId) return waiting;
  const important = await readImportantMessages(auth.sessionId, teamId);
  return [...waiting, ...important.map(({ id }) => ({ id: Number(id), isImportant: true }))];
}

const confirmAll =
  (chat: Chat): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    for (const { id, isImportant } of await findUnconfirmed(getState(), chat)) {
      if (!stillSignedIn()) return;
      await dispatch(confirmMessageAsync(chat.teamId as number, id, { isImportant }));
    }
  };

/**
 * Marks the selected chat as read. The chat list changes only when the server has reported the new number of unread
 * messages.
 */
export const markSingleConvAsRead = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { chats, navigation, auth } = getState();
  const chat = chats.byId.get(navigation.selectedChatId);
  if (!chat?.teamId) return;
  const stillSignedIn = whileSignedIn(getState);
  try {
    // The room is marked as read without waiting for the confirmations of its messages. Otherwise, messages that arrive
    // meanwhile would be marked as read too.
    await Promise.all([chatService.markRead(auth.sessionId, chat.teamId), dispatch(confirmAll(chat))]);
    if (stillSignedIn()) showToast('mark_con_as_read_success_message', 'success');
  } catch (failure) {
    if (stillSignedIn()) dispatch(showFailure(failure, '[chats Actions]: markSingleConvAsRead'));
  }
};
