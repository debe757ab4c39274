import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { rereadChangedRoom } from '../history/rereadHistory';
import { readReceiptReportActions } from './readReceiptReportActions';

type Id = string | number;

/** People often come or go together: one reading tells of them all. */
const QUIET_MS = 500;

/** Members have come or gone, and with them those who are to confirm what the person has sent. */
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
    startSessionTimer(timer, QUIET_MS, () => dispatch(rereadChangedRoom(roomId)));
  };
