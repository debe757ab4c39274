import { isWithin } from '../../../common/isWithin';
import { updateChatByTeamId } from '../../chats/lifecycle/chatUpdates';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { toOnShiftList } from '../../server/chatAdapters/onShift';
import { countOrNull } from '../../server/chatAdapters/valueRules';
import { getRoomOnShift } from '../../server/chatService/people';
import { requireResponse } from '../../server/requireResponse';
import { onShiftActions } from './onShiftSlice';

const FRESH_MS = 120_000;
const LOOK_EVERY_MS = 30_000;
/** Error codes for a user who isn't allowed to see who is on shift. */
const HIDDEN = ['members_hidden', 'forbidden'];

export const loadRoomOnShiftAsync =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().onShift.byRoom[roomId]?.isReading) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(onShiftActions.roomLoadStarted(roomId));
    try {
      const response = requireResponse(await getRoomOnShift(getState().auth.sessionId, roomId));
      // When the user leaves the room, its list of people on shift is deleted. A late response must not add the list
      // again.
      if (!stillSignedIn() || !getState().onShift.byRoom[roomId]) return;
      const people = toOnShiftList(response.people);
      const totalCount = response.total_count ?? response.on_shift_count ?? people.length;
      const truncated = response.truncated === true;
      dispatch(onShiftActions.roomLoaded({ roomId, people, totalCount, truncated, at: Date.now() }));
      dispatch(updateChatByTeamId(roomId, { onShiftCount: countOrNull(response.on_shift_count ?? totalCount) }));
    } catch (failure) {
      if (!stillSignedIn() || !getState().onShift.byRoom[roomId]) return;
      log.warn('[onShift/room]', describeFailure(failure));
      const { code, message } = toServerRefusal(failure);
      dispatch(onShiftActions.roomLoadFailed({ roomId, error: message }));
      if (HIDDEN.includes(code ?? '')) dispatch(updateChatByTeamId(roomId, { onShiftCount: null }));
    }
  };

/**
 * Refreshes the list of people on shift in a room while the chat's header shows their number. Returns a function that
 * stops refreshing it.
 */
export const watchRoomOnShift =
  (roomId: number): AppThunk<() => void> =>
  (dispatch, getState) => {
    const refresh = () => {
      const { loadedAt = null } = getState().onShift.byRoom[roomId] ?? {};
      const isFresh = loadedAt !== null && isWithin(FRESH_MS, loadedAt);
      if (!isFresh) void dispatch(loadRoomOnShiftAsync(roomId));
    };
    refresh();
    const timer = setInterval(() => document.hidden || refresh(), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  };

export const openOnShiftPanel =
  (place: { chatId: string; roomId: number }): AppThunk =>
  (dispatch) => {
    dispatch(onShiftActions.panelOpened(place));
    void dispatch(loadRoomOnShiftAsync(place.roomId));
  };

export const closeOnShiftPanel = () => onShiftActions.panelClosed();
