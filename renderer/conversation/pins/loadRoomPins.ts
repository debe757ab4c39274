import { log } from '../../foundation/log/log';
import { readLatest, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { toPinnedItem } from '../../server/chatAdapters/listRows';
import { eachOf, numberOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { pinsActions, selectRoomPins } from './pinsSlice';

type Id = string | number | null | undefined;

const loadPins =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const changes = () => selectRoomPins(getState(), roomId).changes;
    const read = () => chatService.listPins(getState().auth.sessionId, roomId);
    try {
      const changesBefore = changes();
      let response = await read();
      // If a message was pinned or unpinned during the request, the response may be outdated, so the list is loaded
      // again.
      if (stillSignedIn() && changes() !== changesBefore) response = await read();
      if (!stillSignedIn()) return;
      if (!response) {
        dispatch(pinsActions.roomPinsLoadFailed({ roomId, error: null }));
        return;
      }
      const items = eachOf(response.pins, (message) => toPinnedItem(message, { teamId: roomId, isGroupChat: true }));
      dispatch(pinsActions.roomPinsLoaded({ roomId, items, count: response.pinned_count }));
    } catch (failure) {
      log.warn('[pins/load]', failure);
      if (!stillSignedIn()) return;
      dispatch(pinsActions.roomPinsLoadFailed({ roomId, error: toServerRefusal(failure).message }));
    }
  };

export const loadRoomPins =
  (room: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const roomId = numberOrNull(room);
    if (!roomId) return;
    dispatch(pinsActions.roomPinsLoadStarted(roomId));
    await readLatest(`pins ${roomId}`, getState, () => dispatch(loadPins(roomId)));
  };

/** Loads the pinned messages of a room unless they are up to date. */
export const ensureRoomPins =
  (room: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { status, stale } = selectRoomPins(getState(), numberOrNull(room));
    if (status === 'loading' || (status === 'ready' && !stale)) return;
    await dispatch(loadRoomPins(room));
  };

/** Called when a message was unpinned. Loads the list again if it now has space for an older pinned message. */
export const refillPins =
  (roomId: number): AppThunk =>
  (dispatch, getState) => {
    const { stale, status } = selectRoomPins(getState(), roomId);
    const { chats, navigation } = getState();
    const isOpen = chats.byId.get(navigation.selectedChatId)?.teamId === roomId;
    if (isOpen && stale && status === 'ready') void dispatch(loadRoomPins(roomId));
  };
