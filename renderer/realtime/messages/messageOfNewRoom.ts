import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { atSessionEnd, pauseInSession, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { toMessage } from '../../server/chatAdapters/toMessage';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { notifyNewMessage } from '../notices/notifyNewMessage';
import { queueDeliveredAck } from '../presence/queueDeliveredAck';
import { MOST_TRIES } from '../rooms/refreshRoom';
import { updateUnreadMentions } from './updateUnreadMentions';

/**
 * IDs of messages whose room is being loaded. The same message can arrive on several push channels, but the user is
 * notified only once.
 */
const waiting = new Set<unknown>();
atSessionEnd(() => waiting.clear());

/**
 * Handles a message in a room that the chat list doesn't contain. Loads the room, then notifies the user and confirms
 * the delivery to the sender. The message itself is loaded when the chat opens.
 */
export const messageOfNewRoom =
  (room: string | number, payload: Payload): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isKnown = waiting.has(payload.id);
    waiting.add(payload.id);
    await dispatch(announce('unlistedRoomHeard', { roomId: room }));
    if (isKnown) return;
    const listedChat = () => (stillSignedIn() ? findChatByRoomId(getState(), room) : undefined);
    // If the first request for the room has failed, it is repeated after the same pauses.
    for (let failures = 1; failures <= MOST_TRIES && !listedChat(); failures += 1) {
      await pauseInSession(retryDelaySeconds(failures) * 1000);
    }
    waiting.delete(payload.id);

    const chat = listedChat();
    if (!chat?.teamId || payload.thread_only === true) return;
    const { id: chatId, teamId: roomId, isGroupChat } = chat;
    const message = toMessage(payload, { teamId: roomId, isGroupChat, chatId });
    if (!message?.serverId || String(message.userId) === String(getState().auth.currentUserId)) return;
    dispatch(updateUnreadMentions(chat, message, payload));
    dispatch(queueDeliveredAck(roomId, message.serverId));
    await dispatch(notifyNewMessage({ payload, message, roomId, chatId, chat, noticeBody: null }));
  };
