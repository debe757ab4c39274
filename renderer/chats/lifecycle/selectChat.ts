import { cleanData } from '../../composer/send/draftActions';
import { loadHistory } from '../../conversation/history/loadHistory';
import { sendFullAckMessage } from '../../conversation/reading/fullAck';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../realtime/session/sessionLife';
import { findLoadedMessageKey } from '../store/messageKeys';
import { updateChat } from './chatUpdates';

const HIGHLIGHT_MS = 5000;
const TIMER = 'message highlight';

/** Brings a message into view, and lets it stand out for a while. */
const pointOut =
  (chatId: string, key: string): AppThunk =>
  (dispatch, getState) => {
    const place = { lastScrollTop: undefined, landOnAnchorPending: false };
    dispatch(updateChat({ id: chatId, ...place, messageIdInView: key, highlightMessageId: key }));
    stopSessionTimer(TIMER);
    startSessionTimer(TIMER, HIGHLIGHT_MS, () => {
      const isStillOut = getState().chats.byId.get(chatId)?.highlightMessageId === key;
      if (isStillOut) dispatch(updateChat({ id: chatId, highlightMessageId: null }));
    });
  };

/** Makes a chat that was just opened ready to be read, at a message when its key, or the beginning of it, is given. */
export const selectChat =
  (chatId: string, messageKey = ''): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat) {
      log.error('[ChatPanel/messageJump]', `no chat ${chatId}`);
      return;
    }
    dispatch(cleanData());
    const { teamId, isDirty, messageIds, lastScrollTop = 0, openUnreadCount = 0 } = chat;
    if (teamId && !isDirty) {
      log.info('calling sendFullAckMessage from selectChat');
      dispatch(sendFullAckMessage(teamId));
    }
    const loaded = findLoadedMessageKey(messageIds, messageKey);
    if (messageKey) dispatch(pointOut(chatId, loaded ?? messageKey));
    else {
      const hasUnread = openUnreadCount > 0;
      const place = hasUnread ? { lastScrollTop: undefined } : {};
      dispatch(updateChat({ id: chatId, ...place, landOnAnchorPending: hasUnread || lastScrollTop <= 0 }));
    }
    if (!isDirty && (loaded || !messageKey)) return;

    const stillSignedIn = whileSignedIn(getState);
    const showLoader = messageIds.length === 0;
    await dispatch(loadHistory({ chatId, place: 'newest', showLoader, notificationId: messageKey }));
    if (!messageKey || !stillSignedIn()) return;
    const found = findLoadedMessageKey(getState().chats.byId.get(chatId)?.messageIds, messageKey);
    dispatch(pointOut(chatId, found ?? messageKey));
  };
