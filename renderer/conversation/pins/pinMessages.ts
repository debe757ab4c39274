/*
 * Changes whether a message is pinned, after a request of the user or after a realtime event. Both
 * ways update the room's list first, then the message in the conversation, and after an unpin they
 * may fill the list up again. A request usually brings the message along, so the list can take it
 * directly. An event doesn't, so the list is loaded again if the message isn't in it yet and the
 * room is in view.
 */
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { toPinnedItem } from '../../server/chatAdapters/listRows';
import type { PersonRef } from '../../server/chatAdapters/records';
import { toPersonRef } from '../../server/chatAdapters/toCard';
import { numberOrNull, type Payload, timeOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { sendUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { changesOf } from '../changes/changeMessage';
import { lookUpMessage } from '../changes/reloadMessage';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { updateMessage } from '../store/messageUpdates';
import { loadRoomPins, refillPins } from './loadRoomPins';
import { pinsActions, selectPinsPanel, selectRoomPins } from './pinsSlice';

interface PinState {
  pinned: boolean;
  pinnedAt: number | null;
  pinnedBy: PersonRef | null;
}

/** Shows in the conversation whether a message is pinned. */
const markMessage =
  (roomId: number, serverId: number, { pinned, pinnedAt, pinnedBy }: PinState): AppThunk =>
  (dispatch, getState) => {
    // The message may not be loaded in the conversation. Then there is nothing to mark, and the
    // list of pins has already been updated separately.
    const stored = findMessageByServerId(getState(), roomId, serverId);
    // An unpinned message loses its time and person whatever the caller passed. `togglePinAsync`
    // relies on this, as it passes the current time for an unpin too.
    const state = pinned ? { pinned, pinnedAt, pinnedBy } : { pinned, pinnedAt: null, pinnedBy: null };
    if (stored) dispatch(updateMessage({ id: stored.id, ...state }));
  };

interface PinRequest {
  roomId: string | number;
  serverId: string | number;
  pin: boolean;
}

/** Pins or unpins a message. Resolves to true when the server has accepted the change. */
export const togglePinAsync =
  ({ roomId: room, serverId: message, pin }: PinRequest): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const roomId = numberOrNull(room);
    const serverId = numberOrNull(message);
    // No `await` stands between this check and `busyStarted`, so a second click at once finds the
    // ID and resolves to false without a request.
    if (!roomId || !serverId || getState().pins.busy.includes(serverId)) return false;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(pinsActions.busyStarted(serverId));
    try {
      const change = pin ? chatService.pinMessage : chatService.unpinMessage;
      const send = () => change(getState().auth.sessionId, roomId, serverId);
      // Tells whether the server already has the wanted state. A message that isn't found counts
      // as not pinned, which confirms an unpin but not a pin.
      const isTaken = async () => Boolean((await dispatch(lookUpMessage(roomId, serverId)))?.pinned) === pin;
      const response = await inOrder(changesOf(roomId, serverId), () =>
        sendUntilKnown({ tag: '[pins/toggle]', send, isTaken }),
      );
      if (!stillSignedIn()) return false;
      const item = toPinnedItem(response?.message, { teamId: roomId, isGroupChat: true });
      // Without a message in the response, the requested state is assumed. With a message that
      // lacks the flag, the result is false, even after a pin.
      const pinned = item?.message.pinned ?? (item ? false : pin);
      const count = response?.pinned_count;
      // Must come before `refillPins`, which reads the `stale` flag that this action sets.
      dispatch(pinsActions.pinChanged({ roomId, serverId, pinned, item, count }));
      const { pinnedAt = null, pinnedBy = null } = item ?? {};
      dispatch(markMessage(roomId, serverId, { pinned, pinnedAt: pinnedAt ?? Date.now(), pinnedBy }));
      if (!pinned) dispatch(refillPins(roomId));
      return true;
    } catch (failure) {
      log.warn('[pins/toggle]', failure);
      if (stillSignedIn()) showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      return false;
    } finally {
      // Runs after the early return and after a failure too. Otherwise the ID would stay busy and
      // later clicks would be ignored.
      dispatch(pinsActions.busyFinished(serverId));
    }
  };

/** Called when someone has pinned or unpinned a message, including the user on another device. */
export const applyPinEvent =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const roomId = numberOrNull(payload.room_id ?? payload.roomId);
    const serverId = numberOrNull(payload.id);
    if (!roomId || !serverId) return;
    const pinned = payload.pinned === true;
    const isListed = selectRoomPins(getState(), roomId).items.some((item) => item.serverId === serverId);
    // Passes no item. A listed message moves to the front, while an unlisted one makes the list
    // stale.
    dispatch(pinsActions.pinChanged({ roomId, serverId, pinned, count: payload.pinned_count }));
    const pinnedAt = timeOrNull(payload.pinned_at);
    dispatch(markMessage(roomId, serverId, { pinned, pinnedAt, pinnedBy: toPersonRef(payload.pinned_by) }));
    if (!pinned) dispatch(refillPins(roomId));
    if (!pinned || isListed) return;
    // The event about a pinned message doesn't contain the message itself. So the list of pinned messages must be
    // loaded again.
    const { chats, navigation } = getState();
    const isOpen = chats.byId.get(navigation.selectedChatId)?.teamId === roomId;
    // Other rooms aren't loaded here. Their list stays stale, and `ensureRoomPins` loads it when
    // it is next called for that room.
    if (isOpen || selectPinsPanel(getState())?.roomId === roomId) void dispatch(loadRoomPins(roomId));
  };
