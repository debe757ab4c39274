import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { atSessionEnd, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { decideChatNotification } from '../../notifications/decideChatNotification';
import { notifyDesktop } from '../../notifications/notifyDesktop';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { Message, ThreadReplyPreview } from '../../server/chatAdapters/records';
import { toThreadCard } from '../../server/chatAdapters/threads';
import { eachOf, type Payload, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { listThreads } from '../../server/chatService/threads';
import { plainMessageText } from '../messages/plainMessageText';
import { authorOf, noticeText, openMessageOnClick, photoOf, withSender } from './noticeParts';

type Id = string | number;

interface ThreadNotice {
  chatId: string;
  roomId: number;
  rootId: number;
  serverId: number | null;
  /** The message's key in the messages store. */
  key: string | null;
  createdAt: number | null;
  userId: number | null;
  senderName: string;
  photo: string | null;
  text: string;
}

/** Milliseconds within which both events about a reply must arrive: one with the reply, and one about its thread. */
const PAIRED_WITHIN_MS = 30_000;
const MESSAGE_WAIT_MS = 2000;
/** Milliseconds to wait for the event about the thread for each of several replies that were sent quickly. */
const QUICK_REPLIES_MS = 500;
const MAX_SEEN = 200;
const LISTED_THREADS = 5;

interface Waiting {
  key: string;
  at: number;
  /** Null for a reply that was also sent to the channel, because the channel message has its own notification. */
  notice?: ThreadNotice | null;
  /** True when both events about the reply have arrived. */
  isPaired?: boolean;
}

let messages: Waiting[] = [];
let signals: Waiting[] = [];
const seen = new Set<Id>();

atSessionEnd(() => {
  messages = [];
  signals = [];
  seen.clear();
});

function forgetOld(): void {
  const isRecent = ({ at }: Waiting) => isWithin(PAIRED_WITHIN_MS, at);
  messages = messages.filter(isRecent);
  signals = signals.filter(isRecent);
}

/** Returns true only for the first call with this ID, so that each reply causes at most one notification. */
function isFirstSight(id: Id): boolean {
  if (seen.has(id)) return false;
  seen.add(id);
  const [oldest] = seen;
  if (seen.size > MAX_SEEN && oldest !== undefined) seen.delete(oldest);
  return true;
}

const notifyThreadReply =
  (notice: ThreadNotice): AppThunk =>
  (dispatch, getState) => {
    const { chatId, roomId, rootId, serverId, userId, senderName, text } = notice;
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    if (!chat) return;
    const arrival = { message: { user_id: userId }, chatId, chat, threadRootServerId: rootId };
    const { reason, showToaster, playSound, flashIcon } = decideChatNotification(state, arrival);
    const switches = { showToaster, playSound, flashIcon };
    log.info('[tarnisRealtime/notify] thread reply', { chatId, serverId, rootId, reason, ...switches });
    if (flashIcon) dispatch(setBadgeFromUnread(true, false, { threadReply: true }));
    if (!showToaster) return;
    const label = translator.__('chat_thread');
    dispatch(
      notifyDesktop({
        title: chat.name || chat.topic || senderName || label,
        subtitle: label,
        body: withSender(senderName, text),
        icon: notice.photo ?? photoOf(chat),
        roomId,
        createdAt: notice.createdAt,
        messageId: notice.key,
        playSound,
        isGroup: true,
        peerId: roomId,
        senderName,
        bodyOnly: text,
        serverMessageId: serverId,
        openServerMessageId: serverId,
        enableReply: false,
        markAsRead: false,
        onClick: dispatch(openMessageOnClick('notify:thread-reply', roomId, serverId)),
      }),
    );
  };

interface ArrivedReply {
  chatId: string;
  roomId: number;
  payload: Payload;
  message: Message;
  isAlsoInRoom: boolean;
}

/**
 * Handles the event with a new reply in a thread. Only followers get a second event, which says that the thread has
 * changed. So the notification is shown when both have arrived.
 */
export const queueThreadReplyNotice =
  ({ chatId, roomId, payload, message, isAlsoInRoom }: ArrivedReply): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const { userId, serverId, createdAt } = message;
    const rootId = toWholeNumber(payload.parent_message_id);
    if (rootId <= 0 || !isFirstSight(serverId ?? message.id)) return;
    forgetOld();
    const key = `${roomId}:${rootId}`;
    if (String(userId) === String(state.auth.currentUserId)) {
      // The user has answered in the thread, so they have seen the earlier replies.
      messages = messages.filter((earlier) => earlier.key !== key);
      return;
    }
    const { name: senderName, photo } = authorOf(state, message, payload);
    const text = noticeText(state, roomId, message);
    const reply = { chatId, roomId, rootId, serverId, key: message.id, createdAt, userId, senderName, photo, text };
    const notice = isAlsoInRoom ? null : reply;
    const signal = signals.find((waiting) => waiting.key === key);
    if (!signal) messages.push({ key, at: Date.now(), notice });
    else if (notice) dispatch(notifyThreadReply(notice));
    signals = signals.filter((waiting) => waiting !== signal);
  };

/** Shows the notifications of the paired replies in a thread, in the order in which they have arrived. */
const notifyPairedReplies =
  (key: string): AppThunk =>
  (dispatch) => {
    const paired = messages.filter((reply) => reply.key === key && reply.isPaired);
    messages = messages.filter((reply) => !paired.includes(reply));
    for (const { notice } of paired) if (notice) dispatch(notifyThreadReply(notice));
  };

const noticeOf =
  (chatId: string, roomId: number, rootId: number, reply: ThreadReplyPreview): AppThunk<ThreadNotice> =>
  (_dispatch, getState) => {
    const { serverId, createdAt, userId, userName, userImage } = reply;
    const { name, photo } = authorOf(getState(), reply, { user_name: userName });
    const text = reply.bodyMasked
      ? translator.__('sender_message_notified_read')
      : plainMessageText(getState(), roomId, reply);
    const author = { userId, senderName: name, photo: photo ?? userImage };
    return { chatId, roomId, rootId, serverId, key: null, createdAt, ...author, text };
  };

/** Loads the latest reply in a thread and notifies the user. Needed if the event with the reply was lost. */
const readLatestThreadReply =
  (roomId: number, rootId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { sessionId, currentUserId } = getState().auth;
      const response = await listThreads(sessionId, { limit: LISTED_THREADS });
      if (!stillSignedIn()) return;
      const cards = eachOf(response?.threads, toThreadCard);
      const card = cards.find((each) => each.roomId === roomId && each.rootServerId === rootId);
      const reply = card && card.unread > 0 ? card.latestReplies.at(-1) : undefined;
      if (!reply || reply.isSystemMsg || String(reply.userId) === String(currentUserId)) return;
      const chat = findChatByRoomId(getState(), roomId);
      if (!isFirstSight(reply.serverId) || !chat) return;
      dispatch(notifyThreadReply(dispatch(noticeOf(chat.id, roomId, rootId, reply))));
    } catch (failure) {
      log.warn('[tarnisRealtime/notify] thread reply read failed', failure);
    }
  };

/** Handles the event that a thread has changed. Only followers of the thread get this event. */
export const threadReplySignalled =
  (room: unknown, root: unknown): AppThunk =>
  (dispatch) => {
    const roomId = toWholeNumber(room);
    const rootId = toWholeNumber(root);
    if (roomId <= 0 || rootId <= 0) return;
    forgetOld();
    const key = `${roomId}:${rootId}`;
    const waiting = messages.filter((reply) => reply.key === key && !reply.isPaired);
    // Older replies can be from before the user followed the thread.
    const newest = waiting.at(-1);
    if (newest) {
      newest.isPaired = true;
      if (waiting.length === 1) dispatch(notifyPairedReplies(key));
      else startSessionTimer(`replies in thread ${key}`, QUICK_REPLIES_MS, () => dispatch(notifyPairedReplies(key)));
      return;
    }
    const signal = { key, at: Date.now() };
    signals.push(signal);
    startSessionTimer(`thread ${key} ${signal.at}`, MESSAGE_WAIT_MS, () => {
      if (!signals.includes(signal)) return;
      signals = signals.filter((other) => other !== signal);
      dispatch(readLatestThreadReply(roomId, rootId));
    });
  };
