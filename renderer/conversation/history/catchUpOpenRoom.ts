import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { markRoomReadAsync } from '../reading/readMarking';
import { historyFailed } from './historyFailed';
import { rereadHistory } from './rereadHistory';

/** Reads the open chat again in its place. With `markRead` the person sees at once what came. */
const catchUp =
  (markRead: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    await dispatch(rereadHistory(chatId));
    const roomId = getState().chats.byId.get(chatId)?.teamId;
    if (markRead && isReadingRoom(getState(), chatId)) dispatch(markRoomReadAsync(roomId));
  };

export const catchUpOpenRoom =
  ({ markRead = true, quiet = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(catchUp(markRead));
    } catch (failure) {
      if (stillSignedIn()) dispatch(historyFailed(selectedChatId, failure, quiet));
    }
  };

/** For a lost connection. The failure is let out, since the reading is then repeated. */
export const catchUpAfterLoss =
  (markRead: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(catchUp(markRead));
    } catch (failure) {
      // What comes in from here on must not hide what is missing before it.
      if (stillSignedIn()) dispatch(updateChat({ id: selectedChatId, isBottomScroll: true }));
      throw failure;
    }
  };
