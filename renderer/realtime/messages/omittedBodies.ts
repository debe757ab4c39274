import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { readOneMessage } from '../../server/chatService/messages';
import { scheduleResync } from '../pusher/pusherRetries';
import { withLaterChanges } from './pendingCopies';
import { previewOf } from './updateChatRow';

const loading = new Set<string>();

/** Loads the text of a message that was too long for the push event. */
export const loadOmittedBody =
  ({ id, serverId, teamId, isGroupChat, chatId }: Message): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const key = `${teamId}:${serverId}`;
    if (!sessionId || !teamId || !serverId || loading.has(key)) return;
    loading.add(key);
    const stillSignedIn = whileSignedIn(getState);
    try {
      const whole = toMessage(await readOneMessage(sessionId, teamId, serverId), { teamId, isGroupChat, chatId });
      if (!whole || !stillSignedIn()) return;
      const known = getState().messages.byId.get(id);
      // The message may have been changed while its text was loading. Such changes are kept.
      dispatch(updateMessage({ ...(known ? withLaterChanges(whole, known) : whole), id }));
      const chat = findChatByRoomId(getState(), teamId);
      if (chat?.lastMsgId !== id) return;
      dispatch(
        updateChat({
          id: chat.id,
          lastMsgPreview: previewOf(getState(), teamId, getState().messages.byId.get(id) ?? whole),
        }),
      );
    } catch (failure) {
      log.warn('[tarnisRealtime/messageCreated] shed message re-read failed', failure);
      // The message's text didn't load, so the open chat is loaded again. Other chats are loaded when the user opens
      // them.
      if (stillSignedIn()) scheduleResync();
    } finally {
      loading.delete(key);
    }
  };
