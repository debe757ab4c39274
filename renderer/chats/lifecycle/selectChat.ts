import { cleanData } from '../../composer/send/draftActions';
import { loadHistory } from '../../conversation/history/loadHistory';
import { sendFullAckMessage } from '../../conversation/reading/fullAck';
import { hasNewest } from '../../conversation/reading/hasNewest';
import { log } from '../../foundation/log/log';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { findLoadedMessageKey, serverIdOfKey } from '../store/messageKeys';
import { updateChat } from './chatUpdates';

const HIGHLIGHT_MS = 5000;

/** Scrolls to a message, and highlights it for `HIGHLIGHT_MS`. */
const pointOut =
  (chatId: string, key: string): AppThunk =>
  (dispatch, getState) => {
    const place = { lastScrollTop: undefined, landOnAnchorPending: false };
    dispatch(
      updateChat({ id: chatId, ...place, messageIdInView: key, highlightMessageId: key, highlightedAt: Date.now() }),
    );
    // Each chat has its own timer. Otherwise, the highlight would remain when the user opens a message in another chat,
    // and the chat would open at the highlighted message each time.
    const timer = `message highlight ${chatId}`;
    stopSessionTimer(timer);
    startSessionTimer(timer, HIGHLIGHT_MS, () => {
      const isStillOut = getState().chats.byId.get(chatId)?.highlightMessageId === key;
      if (isStillOut) dispatch(updateChat({ id: chatId, highlightMessageId: null }));
    });
  };

/**
 * Decides where a chat opens: at its first unread message, or else where the user had scrolled to, or else at the end.
 */
const landOnAnchor =
  ({ id, openUnreadCount = 0, lastScrollTop = 0 }: Chat): AppThunk =>
  (dispatch) => {
    const hasUnread = openUnreadCount > 0;
    const place = hasUnread ? { lastScrollTop: undefined } : {};
    dispatch(updateChat({ id, ...place, landOnAnchorPending: hasUnread || lastScrollTop <= 0 }));
  };

/**
 * Loads the messages of a chat that was just opened. `messageKey` or `serverId` names a message to scroll to. Resolves
 * to false when the messages could not be loaded. Set `wasSelected` if the chat was already open, for example when the
 * user clicks a notification. They may then still be writing an important message.
 */
export const selectChat =
  (
    chatId: string,
    messageKey = '',
    serverId = serverIdOfKey(messageKey),
    wasSelected = false,
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat) {
      log.error('[ChatPanel/messageJump]', `no chat ${chatId}`);
      return true;
    }
    if (!wasSelected) dispatch(cleanData(chatId));
    const { teamId, isDirty, messageIds, isBottomScroll, openUnreadCount = 0 } = chat;
    if (teamId && !isDirty) {
      log.info('calling sendFullAckMessage from selectChat');
      dispatch(sendFullAckMessage(teamId));
    }
    const isAtMessage = Boolean(messageKey || serverId);
    const find = () =>
      findLoadedMessageKey(getState().chats.byId.get(chatId)?.messageIds, messageKey) ??
      findMessageKeyByServerId(getState(), chatId, serverId);
    const loaded = find();
    if (!isAtMessage) dispatch(landOnAnchor(chat));
    else if (loaded || messageKey) dispatch(pointOut(chatId, loaded ?? messageKey));
    // After a jump to an old message, the newest messages are missing. They are loaded now if some may be unread, and
    // otherwise only on demand.
    const isWhole = isBottomScroll ? !isDirty && openUnreadCount === 0 : hasNewest(getState(), chat);
    if (isAtMessage ? loaded && !isDirty : isWhole) return true;

    const stillSignedIn = whileSignedIn(getState);
    const aroundServerId = serverId ?? serverIdOfKey(loaded) ?? undefined;
    const place = aroundServerId ? 'around' : 'newest';
    const showLoader = messageIds.length === 0;
    const load = { chatId, place, aroundServerId, showLoader, notificationId: messageKey } as const;
    const isLoaded = await dispatch(loadHistory(load));
    const found = find() ?? messageKey;
    if (found && stillSignedIn()) dispatch(pointOut(chatId, found));
    return isLoaded;
  };
