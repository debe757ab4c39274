import type { AppThunk } from '../../foundation/store/store';
import { onRealtime, type RealtimeEvents } from '../../realtime/featureHooks';
import { ensureRoomPins } from './loadRoomPins';
import { applyPinEvent } from './pinMessages';
import { pinsActions, selectRoomPins } from './pinsSlice';

/** What is gone can't be pinned; the room's count falls with it. */
const unpinRemoved =
  ({ roomId: room, serverId, removed }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const roomId = Number(room);
    const isListed = selectRoomPins(getState(), roomId).items.some((item) => item.serverId === serverId);
    if (isListed || removed?.pinned) dispatch(pinsActions.pinChanged({ roomId, serverId, pinned: false }));
  };

/** Each room reads its pins again when it is opened, the open one at once. */
const refreshPins = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(pinsActions.allRoomPinsStale());
  const { chats, navigation } = getState();
  await dispatch(ensureRoomPins(chats.byId.get(navigation.selectedChatId)?.teamId));
};

onRealtime('messagePinned', applyPinEvent);
onRealtime('messageRemoved', unpinRemoved);
onRealtime('othersStale', refreshPins);
onRealtime('roomLeft', ({ roomId }) => pinsActions.roomForgotten(roomId));
