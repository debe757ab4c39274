/*
 * Passes receipts on to the realtime slice, each naming the last message that a user has read or
 * received in a room.
 */
import type { AppThunk } from '../../foundation/store/store';
import { tarnisRealtimeSliceActions as slice } from '../state/tarnisRealtimeSlice';

type Id = string | number | null | undefined;

interface Receipt {
  roomId?: Id;
  userId?: Id;
}

export const messageRead =
  ({ roomId, userId, lastReadMessageId }: Receipt & { lastReadMessageId?: Id }): AppThunk =>
  (dispatch) => {
    // An ID of 0 counts as missing too, so an incomplete receipt changes nothing.
    if (!roomId || !userId || !lastReadMessageId) return;
    dispatch(slice.readReceiptUpdated({ roomId: String(roomId), userId, lastReadMessageId }));
  };

export const messageDelivered =
  ({ roomId, userId, lastDeliveredMessageId }: Receipt & { lastDeliveredMessageId?: Id }): AppThunk =>
  (dispatch) => {
    if (!roomId || !userId || !lastDeliveredMessageId) return;
    dispatch(slice.deliveryReceiptUpdated({ roomId: String(roomId), userId, lastDeliveredMessageId }));
  };
