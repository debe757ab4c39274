import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { atSessionEnd, startSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { numberOrNull } from '../../server/chatAdapters/valueRules';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { selectDeliveredReceipts } from '../state/tarnisRealtimeSelectors';

const COLLECT_MS = 250;

/** Keyed by room: the newest message whose delivery isn't confirmed yet. */
const latest = new Map<string, number>();
atSessionEnd(() => latest.clear());

const sendDeliveredAck =
  (room: string): AppThunk =>
  (_dispatch, getState) => {
    const messageId = latest.get(room) ?? 0;
    latest.delete(room);
    // Confirming the delivery would subscribe the room's channel, which must not happen if the user has left the room
    // in the meantime.
    if (!findChatByRoomId(getState(), room)) return;
    const marks = Object.values(selectDeliveredReceipts(getState(), room)).map((mark) => numberOrNull(mark) ?? 0);
    if (Math.max(0, ...marks) >= messageId) return;
    try {
      tarnisPusher.triggerDelivered(room, messageId);
    } catch (failure) {
      log.error(`[tarnisRealtime queueDeliveredAck] ${(failure as Error)?.message}`);
    }
  };

/**
 * Tells the room's members that a message has reached this user. Several messages within a short time are confirmed
 * together.
 */
export const queueDeliveredAck =
  (roomId: string | number, messageId: number): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    latest.set(room, Math.max(latest.get(room) ?? 0, messageId));
    startSessionTimer(`delivered ${room}`, COLLECT_MS, () => dispatch(sendDeliveredAck(room)));
  };
