/*
 * Records in the realtime store who is typing in which room, with the time of the event, and
 * removes that entry when the person's message arrives. Each typing event also ensures that the
 * sweep is running.
 */
import type { AppThunk } from '../../foundation/store/store';
import { tarnisRealtimeSliceActions as slice } from '../state/tarnisRealtimeSlice';
import { ensureTypingSweep } from '../state/typingSweep';

type Id = string | number | null | undefined;

export const typingChanged =
  (roomId: Id, userId: Id, name?: string): AppThunk =>
  (dispatch) => {
    dispatch(slice.typingChanged({ roomId, userId, timestamp: Date.now(), name }));
    dispatch(ensureTypingSweep());
  };

/** Called when a message arrives. Does nothing if its author wasn't typing. */
export const typingStopped =
  (roomId: Id, userId: Id): AppThunk =>
  (dispatch, getState) => {
    if (!roomId || !userId) return;
    // Spares the store an action for messages whose author has no typing entry.
    const isTyping = getState().tarnisRealtime.typingByRoom[roomId]?.[userId] !== undefined;
    if (isTyping) dispatch(slice.typingCleared({ roomId: String(roomId), userId }));
  };
