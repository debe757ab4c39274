/*
 * Saves the notification level chosen for a room and writes the result to the chat's overlay and
 * to the store. If the request fails, the room is read again to find out whether the server has
 * saved the level anyway. The chat fields come from the response, or from the choice itself if
 * there is none. The room is marked as changing from before the request until it ends, and after a
 * sign-out nothing more is stored or shown.
 */
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { reloadRoomAfterFailure } from '../../realtime/rooms/refreshRoom';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat, NotifyLevel } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { requireResponse } from '../../server/requireResponse';
import { statusActions } from './statusSlice';

interface RoomNotifyLevel {
  chatId: string;
  roomId: number;
  level: NotifyLevel;
  /** The company's default. If the user chooses it, the room also follows later changes of the default. */
  defaultLevel?: NotifyLevel | null;
}

type LevelResponse = Awaited<ReturnType<typeof chatService.setRoomNotifyLevel>>;

/**
 * A `notifyLevelSetting` of null means that the room follows the default. Without a response, a
 * level equal to `defaultLevel` gives null and another level gives itself.
 */
function levelFields(response: LevelResponse, { level, defaultLevel }: RoomNotifyLevel): Partial<Chat> {
  const isDefault = Boolean(defaultLevel) && level === defaultLevel;
  const defaultNotifyLevel = response?.default_notify_level ?? defaultLevel;
  return {
    notifyLevel: response?.notify_level ?? level,
    notifyLevelSetting: response ? (response.notify_level_setting ?? null) : isDefault ? null : level,
    ...(defaultNotifyLevel && { defaultNotifyLevel }),
  };
}

/** Changes a room's notification level. Resolves to true when the server has accepted it. */
export const setRoomNotifyLevelAsync =
  (choice: RoomNotifyLevel): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chatId, roomId, level, defaultLevel } = choice;
    const token = getState().auth.sessionId;
    const stillSignedIn = whileSignedIn(getState);
    // Sending 'default' instead of the level's own name keeps the room tied to the default. If no
    // default is known, the level itself is sent.
    const sent = defaultLevel && level === defaultLevel ? 'default' : level;
    dispatch(statusActions.levelChangeStarted(Number(roomId)));
    try {
      const response = await sendOrFind(
        () => chatService.setRoomNotifyLevel(token, roomId, sent),
        async () => {
          const room = requireResponse(await chatService.getRoom(token, roomId));
          // The request has failed. `undefined` means that the server has saved the level anyway, and `null` that it
          // hasn't.
          return room.notify_level_setting === (sent === 'default' ? null : sent) ? undefined : null;
        },
      );
      if (!stillSignedIn()) return false;
      const fields = levelFields(response, choice);
      setChatOverlay(chatId, fields);
      dispatch(updateChat({ id: chatId, ...fields }));
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      dispatch(reloadRoomAfterFailure(failure, roomId));
      return false;
    } finally {
      // This also runs after the early returns above. The check keeps a finished request from
      // changing the state after a sign-out.
      if (stillSignedIn()) dispatch(statusActions.levelChangeFinished(Number(roomId)));
    }
  };
