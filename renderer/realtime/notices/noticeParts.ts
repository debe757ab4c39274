import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';

interface Author {
  name: string;
  photo: string | null;
}

/**
 * Returns the name and photo of a message's author. If the page doesn't know the author, returns only the name in the
 * event.
 */
export function authorOf({ peopleData }: RootState, { userId }: Pick<Message, 'userId'>, payload: Payload): Author {
  const person = peopleData.peopleById.get(userId);
  return {
    name: person?.name || filledTextOrNull(payload.user_name) || filledTextOrNull(payload.sender_name) || '',
    photo: person?.photo || person?.imageUrl || null,
  };
}

export const photoOf = (chat: Chat): string | null => chat.photo || chat.imageUrl || null;

export const withSender = (sender: string, text: string): string => (sender ? `${sender}: ${text}` : text);

/** Returns the click handler for a notification about one message. After a sign-out, a click only shows the window. */
export const openMessageOnClick =
  (reason: string, roomId: number, serverId: number | null): AppThunk<() => void> =>
  (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    return () => {
      focusMainWindow(reason);
      if (serverId && stillSignedIn()) dispatch(announce('messageWanted', { roomId, serverId }));
    };
  };
