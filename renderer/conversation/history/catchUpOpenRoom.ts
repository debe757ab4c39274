import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { markRoomReadAsync } from '../reading/readMarking';
import { recordLostEvents } from '../store/messageLoadOrder';
import { historyFailed } from './historyFailed';
import { reloadHistory } from './reloadHistory';

/**
 * Called after a connection loss. Loads the messages of the open chat again, without moving the scroll position. With
 * `markRead`, also marks the chat as read if the user can see it.
 */
export const catchUpAfterLoss =
  (markRead: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    const roomOf = () => getState().chats.byId.get(chatId)?.teamId;
    recordLostEvents(roomOf() ?? 0);
    await dispatch(reloadHistory(chatId));
    if (markRead && isReadingRoom(getState(), chatId)) dispatch(markRoomReadAsync(roomOf()));
  };

export const catchUpOpenRoom =
  ({ quiet = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(catchUpAfterLoss(true));
    } catch (failure) {
      if (stillSignedIn()) dispatch(historyFailed(selectedChatId, failure, quiet));
    }
  };
