import { GIF_PATTERN } from '../../foundation/messageText/gifLinks';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { plainMessageText } from '../messages/plainMessageText';
import { previewOf } from '../messages/updateChatRow';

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

/**
 * Returns the text of a notification about a message. If the message has no text, returns what the chat list shows, for
 * example "Sent an attachment".
 */
export function noticeText(state: RootState, roomId: number, message: Message): string {
  if (message.bodyMasked) return translator.__('sender_message_notified_read');
  const text = plainMessageText(state, roomId, message) || previewOf(state, roomId, message);
  return text.replace(GIF_PATTERN, 'GIF');
}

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
