/*
 * Decides whether a new message causes a notification, a badge or neither, and builds the
 * notification. notifyNewMessage takes the decision from the current state. A clear decision goes
 * straight to `show`, while one that depends on a mention or a thread goes through askThenShow,
 * which may ask the server. Both wait on the way, so they check afterwards that the same user is
 * still signed in.
 */
import { isChatMuted } from '../../chats/store/unreadRules';
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { pauseInSession, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import {
  type ChatNotificationDecision,
  decideChatNotification,
  isConversationVisible,
} from '../../notifications/decideChatNotification';
import { isSelfDnd } from '../../notifications/notificationState';
import { confirmAddressedToMe, notifyDesktop } from '../../notifications/notifyDesktop';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import { selectIsRestricted } from '../../people/selectIsRestricted';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { type Payload, toWholeNumber } from '../../server/chatAdapters/valueRules';
import type { NoticeBody } from '../messages/systemNotices';
import { authorOf, noticeText, photoOf, withSender } from './noticeParts';

/**
 * Longest wait for the reader's own text of a system message. After that, the text from the event
 * is used.
 */
const BODY_WAIT_MS = 2000;

interface MessageArrival {
  payload: Payload;
  message: Message;
  roomId: number;
  chatId: string;
  /** The chat as it was when the message arrived. */
  chat: Chat;
  /**
   * Resolves to the text of a system message that depends on the reader, for example on their language. Null for other
   * messages.
   */
  noticeBody: Promise<NoticeBody | null> | null;
}

/**
 * Only an explicit false forbids a reply. A chat that doesn't have the field allows it, unless the
 * user is restricted.
 */
const canReply = (state: RootState, { canSendIM }: Chat): boolean => canSendIM !== false && !selectIsRestricted(state);

const show =
  ({ payload, message, roomId, chat, noticeBody }: MessageArrival, playSound: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // A message without a separate text skips the wait entirely. Otherwise the text or the time
    // limit wins, whichever comes first.
    const read = noticeBody && (await Promise.race([noticeBody, pauseInSession(BODY_WAIT_MS)]));
    if (!stillSignedIn()) return;
    const state = getState();
    // Replaces the text together with its mention tags, because the tags belong to that text. The
    // original message stays unchanged.
    const worded = read ? { ...message, message: read.body, mentionTags: read.mentionTags } : message;
    const text = noticeText(state, roomId, worded);
    const { name: senderName, photo } = authorOf(state, message, payload);
    const { isGroupChat: isGroup, name, topic } = chat;
    const { userId, serverId, createdAt, id, isImportant, isReadReceipt } = message;
    // The title falls back from the chat's name to a group's topic, then the sender, then a
    // general title. In a direct chat the title usually names the sender already, so the body
    // repeats the name only for an AI author: "Ana" with "Ask AI: Good morning".
    dispatch(
      notifyDesktop({
        title: name || (isGroup && topic) || senderName || translator.__('chat_new_message_title'),
        body: isGroup || message.isAiAuthor ? withSender(senderName, text) : text,
        icon: photo ?? photoOf(chat),
        roomId,
        createdAt,
        messageId: id,
        playSound,
        isGroup,
        peerId: isGroup ? roomId : userId,
        senderName,
        bodyOnly: text,
        isImportantMsg: isImportant,
        isReadReceiptMsg: isReadReceipt,
        serverMessageId: serverId,
        enableReply: canReply(state, chat),
      }),
    );
  };

/**
 * Asks the server whether the message mentions the user or belongs to a thread that they follow. If so, shows a
 * notification.
 */
const askThenShow =
  (arrival: MessageArrival, { ask, pending }: ChatNotificationDecision): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!ask || !pending) return;
    const { payload, message, roomId, chatId } = arrival;
    const stillSignedIn = whileSignedIn(getState);
    const rootId = toWholeNumber(payload.parent_message_id);
    // The root message may already be loaded and know whether the user follows the thread. Then no
    // request is needed. Undefined isn't a no, so in that case the server is asked.
    const root = ask === 'thread' && rootId > 0 ? findMessageByServerId(getState(), roomId, rootId) : null;
    const following = root?.thread?.following;
    const isLocal = typeof following === 'boolean';
    const question = { ask, roomId, messageId: message.serverId, rootId: rootId > 0 ? rootId : null };
    const isAddressed = isLocal ? following : await dispatch(confirmAddressedToMe(question));
    if (!stillSignedIn()) return;

    // Reads the state again, because during the request the user may have opened or muted the chat
    // or turned on do-not-disturb.
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    const isShown = isAddressed && !isConversationVisible(state, { chatId }) && !isChatMuted(chat) && !isSelfDnd(state);
    const { serverId } = message;
    log.info('[tarnisRealtime/notify] answered', { chatId, serverId, ask, isLocal, isAddressed, isShown });
    if (!isShown) return;
    if (pending.showToaster) dispatch(show(arrival, pending.playSound));
    // Checks the focus now and not at arrival, since the user may have returned to the window in
    // the meantime.
    if (pending.flashIcon && !isWindowFocused()) dispatch(setBadgeFromUnread(true, message.isImportant));
  };

export const notifyNewMessage =
  (arrival: MessageArrival): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const { payload, message, chatId } = arrival;
      const state = getState();
      // Prefers the chat in the store, which can be newer than the copy taken at arrival, and uses
      // the copy if the chat is no longer there.
      const chat = state.chats.byId.get(chatId) ?? arrival.chat;
      const decision = decideChatNotification(state, { message: payload, chatId, chat });
      const { reason, showToaster, playSound, updateBadge, flashIcon } = decision;
      const { serverId, isImportant } = message;
      log.info('[tarnisRealtime/notify] decision', { chatId, serverId, reason, showToaster, playSound, flashIcon });
      // Comes before the notification, so that the badge doesn't wait up to two seconds for a
      // system message's text.
      if (updateBadge || flashIcon) dispatch(setBadgeFromUnread(flashIcon, isImportant));
      if (showToaster) await dispatch(show({ ...arrival, chat }, playSound));
      else await dispatch(askThenShow({ ...arrival, chat }, decision));
    } catch (failure) {
      // Ends the failure here, so a message that can't be notified doesn't reject the promise for
      // the caller.
      log.error(`[tarnisRealtime messageCreated notify] ${(failure as Error)?.message ?? failure}`);
    }
  };
