import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { ensureRoomPins } from './loadRoomPins';
import { applyPinEvent } from './pinMessages';
import { pinsActions } from './pinsSlice';

/** Each room reads its pins again when it is opened, the open one at once. */
const refreshPins = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(pinsActions.allRoomPinsStale());
  const { chats, navigation } = getState();
  await dispatch(ensureRoomPins(chats.byId.get(navigation.selectedChatId)?.teamId));
};

onRealtime('messagePinned', applyPinEvent);
onRealtime('othersStale', refreshPins);
onRealtime('roomLeft', ({ roomId }) => pinsActions.roomForgotten(roomId));
