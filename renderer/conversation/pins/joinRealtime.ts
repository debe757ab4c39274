import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime, type RealtimeEvents } from '../../realtime/featureHooks';
import { messageOneLineText } from '../../server/chatAdapters/listRows';
import { ensureRoomPins, refillPins } from './loadRoomPins';
import { applyPinEvent } from './pinMessages';
import { pinsActions, selectRoomPins } from './pinsSlice';

const editPinned = ({ roomId, serverId, body }: RealtimeEvents['messageEdited']) => {
  const { body: message, mentionTags } = splitMentionTags(body);
  return pinsActions.pinEdited({
    roomId: Number(roomId),
    serverId,
    message,
    mentionTags,
    text: messageOneLineText({ body }),
  });
};

/** Called when a message was deleted. If it was pinned, updates the list and the number of pinned messages. */
const unpinRemoved =
  ({ roomId: room, serverId, removed }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const roomId = Number(room);
    const isListed = selectRoomPins(getState(), roomId).items.some((item) => item.serverId === serverId);
    if (!isListed && !removed?.pinned) return;
    dispatch(pinsActions.pinChanged({ roomId, serverId, pinned: false }));
    dispatch(refillPins(roomId));
  };

/**
 * Called after a reconnection. Loads the pinned messages of the open room again. Those of any other room are loaded
 * again when the user opens that room.
 */
const refreshPinsAfterReconnect = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(pinsActions.allRoomPinsStale());
  const { chats, navigation } = getState();
  await dispatch(ensureRoomPins(chats.byId.get(navigation.selectedChatId)?.teamId));
};

onRealtime('messagePinned', applyPinEvent);
onRealtime('messageEdited', editPinned);
onRealtime('messageRemoved', unpinRemoved);
onRealtime('othersStale', refreshPinsAfterReconnect);
onRealtime('roomLeft', ({ roomId }) => pinsActions.roomForgotten(roomId));
