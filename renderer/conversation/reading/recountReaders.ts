import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { reloadHistoryAfterChange } from '../history/reloadHistory';
import { readReceiptReportActions } from './readReceiptReportActions';

type Id = string | number;

/**
 * Milliseconds to wait after a member has joined or left, so that one request is enough when several do so at the same
 * time.
 */
const QUIET_MS = 500;

/** Called when members have joined or left. Updates how many people must confirm the user's own messages. */
export const recountReaders =
  (roomId: Id): AppThunk =>
  (dispatch, getState) => {
    const { auth, messages } = getState();
    const asking = (findChatByRoomId(getState(), roomId)?.messageIds ?? []).flatMap((key) => {
      const { userId, serverId, isImportant, isReadReceipt } = messages.byId.get(key) ?? {};
      const isOwn = String(userId) === String(auth.currentUserId);
      return isOwn && serverId && (isImportant || isReadReceipt) ? serverId : [];
    });
    if (asking.length === 0) return;
    for (const messageId of asking) dispatch(readReceiptReportActions.refreshReportForAckAsync({ roomId, messageId }));
    const timer = `readers of ${roomId}`;
    stopSessionTimer(timer);
    startSessionTimer(timer, QUIET_MS, () => dispatch(reloadHistoryAfterChange(roomId)));
  };
