import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { repeatUntilKnown } from '../../conversation/changes/sendUntilKnown';
import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { lookUpUnlessRefused } from '../../realtime/rooms/refreshRoom';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat, NotifyLevel } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { statusActions } from './statusSlice';

interface RoomNotifyLevel {
  chatId: string;
  roomId: number;
  level: NotifyLevel;
  /** The company's level: choosing it follows the company from then on. */
  defaultLevel?: NotifyLevel | null;
}

type Answer = Awaited<ReturnType<typeof chatService.setRoomNotifyLevel>>;

function levelFields(answer: Answer, { level, defaultLevel }: RoomNotifyLevel): Partial<Chat> {
  const isDefault = Boolean(defaultLevel) && level === defaultLevel;
  const defaultNotifyLevel = answer?.default_notify_level ?? defaultLevel;
  return {
    notifyLevel: answer?.notify_level ?? level,
    notifyLevelSetting: answer ? (answer.notify_level_setting ?? null) : isDefault ? null : level,
    ...(defaultNotifyLevel && { defaultNotifyLevel }),
  };
}

/** Resolves to whether the server took the level. */
export const setRoomNotifyLevelAsync =
  (choice: RoomNotifyLevel): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chatId, roomId, level, defaultLevel } = choice;
    const stillSignedIn = whileSignedIn(getState);
    const sent = defaultLevel && level === defaultLevel ? 'default' : level;
    dispatch(statusActions.levelChangeStarted(Number(roomId)));
    try {
      const answer = await inOrder(`notify level ${roomId}`, () =>
        repeatUntilKnown({
          tag: '[status] notify level',
          send: () => chatService.setRoomNotifyLevel(getState().auth.sessionId, roomId, sent),
        }),
      );
      if (!stillSignedIn()) return false;
      const fields = levelFields(answer, choice);
      setChatOverlay(chatId, fields);
      dispatch(updateChat({ id: chatId, ...fields }));
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      dispatch(lookUpUnlessRefused(failure, roomId));
      return false;
    } finally {
      if (stillSignedIn()) dispatch(statusActions.levelChangeFinished(Number(roomId)));
    }
  };
