/*
 * Finds those of a chat's latest messages that still need a translation, and passes them to a
 * queue shared by all chats. The queue calls `sendForTranslation` for one after the other. Its
 * memory of request IDs, which lasts until the session ends, keeps a message from being requested
 * again when this runs repeatedly or when a request has failed.
 */
import { selectCurrentUserId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { hasLetters } from '../../foundation/messageText/textChecks';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { autoTranslateQueue } from './autoTranslateQueue';
import { isAutoTranslateOn } from './autoTranslateRooms';
import { sendForTranslation } from './sendForTranslation';

const RECENT = 25;

const queue = autoTranslateQueue();
atSessionEnd(queue.forget);

/**
 * `sendForTranslation` splits this at the first underscore: "G5_m_1" becomes chat "G5" and message
 * "m_1". A chat ID must therefore not contain an underscore.
 */
export const translationRequestId = (chatId: string, messageKey: string): string => `${chatId}_${messageKey}`;

const isForeignText = ({ isSystemMsg, message, translatedText, userId }: Message, ownId: string): boolean =>
  !isSystemMsg && !translatedText && String(userId) !== ownId && message.trim() !== '' && hasLetters(message);

/** Requests missing translations of the latest messages if the room is translated automatically. */
export const autoTranslateRoomMessagesAsync =
  (chatId: string | null | undefined): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const { chats, messages } = getState();
      const chat = chats.byId.get(chatId);
      if (!chatId || !chat?.teamId || !isAutoTranslateOn(chat.teamId)) return;
      // Compared as a string, because a message's user ID may be a number.
      const ownId = String(selectCurrentUserId(getState()));
      const requests = chat.messageIds.slice(-RECENT).flatMap((key) => {
        const id = translationRequestId(chatId, key);
        const message = messages.byId.get(key);
        return message && !queue.hasRequested(id) && isForeignText(message, ownId)
          ? [{ id, text: message.message }]
          : [];
      });
      if (requests.length > 0) queue.enqueue(requests, (request) => dispatch(sendForTranslation(request)));
    } catch (failure) {
      log.error('[MessagePanel/autoTranslate]', failure);
    }
  };
