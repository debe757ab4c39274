import { log } from '../../foundation/log/log';
import { sameTextIgnoringEntities } from '../../foundation/messageText/textChecks';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { chatService } from '../../server/chatService/chatService';
import { updateMessage } from '../store/messageUpdates';
import { isAutoTranslateOn } from './autoTranslateRooms';

const TAG = '[message actions] sendForTranslation:';

interface Request {
  /** Identifies the request: the chat's ID and the message's key, joined by an underscore. */
  id: string;
  /** The message's current text. If the translation is the same, it isn't shown. */
  text: string;
  /** True when the user has asked for this translation, and must therefore be told if it fails. */
  announce?: boolean;
}

export const sendForTranslation =
  ({ id, text, announce = false }: Request): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const [, chatId = '', key = ''] = /^([^_]+)_(.+)$/s.exec(id) ?? [];
    if (!key) {
      log.error(`${TAG} malformed payload id`);
      return;
    }
    if (typeof text !== 'string' || !text.trim()) return;
    const { chats, messages, auth } = getState();
    const roomId = chats.byId.get(chatId)?.teamId;
    const asked = messages.byId.get(key);
    const serverId = asked?.serverId;
    if (!roomId || !serverId) {
      log.error(`${TAG} no roomId/serverId for ${id}`);
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const tell = (words: string, kind: 'info' | 'error') => announce && showToast(words, kind);
    try {
      const response = await chatService.translateMessage(auth.sessionId, roomId, serverId);
      // The message was edited during the request, so this translation belongs to the old text and is dropped.
      const isCorrected = getState().messages.byId.get(key)?.message !== asked?.message;
      if (!response || !stillSignedIn() || isCorrected) return;
      const { translated, body, message } = response;
      if (translated === false || sameTextIgnoringEntities(body, text)) {
        tell((translated === false && message?.trim()) || 'chat_translate_same_language', 'info');
      } else if (body) {
        // The user may have turned the automatic translation off during the request.
        const translationVisible = announce || isAutoTranslateOn(roomId);
        dispatch(updateMessage({ id: key, translatedText: body, translationVisible }));
      }
    } catch (failure) {
      log.error('[message actions] : sendForTranslation ', (failure as Error)?.message);
      if (stillSignedIn()) tell(toServerRefusal(failure).message ?? 'chat_translate_failed', 'error');
    }
  };
