import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { readOneMessage } from '../../server/chatService/messages';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { beginReading, endReading, hasChangedSince } from '../store/readingOrder';
import { showTold } from './showMessageFields';

const MOST_READINGS = 3;

/** Loads a message from the server. Resolves to null when it no longer exists. */
export const lookUpMessage =
  (roomId: number, serverId: number): AppThunk<Promise<Message | null>> =>
  async (_dispatch, getState) => {
    const payload = await readOneMessage(getState().auth.sessionId, roomId, serverId);
    return payload && toMessage(payload, { teamId: roomId, isGroupChat: true });
  };

/** Loads the current version of a message from the server and shows it. */
export const rereadMessage =
  (roomId: number, serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    for (let readings = 0; readings < MOST_READINGS; readings += 1) {
      const reading = beginReading();
      try {
        const message = await dispatch(lookUpMessage(roomId, serverId));
        if (!stillSignedIn()) return;
        // The message has changed since the request was sent, for example through a push event. The response may be
        // older than this change, so the message is loaded again.
        if (hasChangedSince(roomId, serverId, reading)) continue;
        if (message) dispatch(showTold(roomId, serverId, message));
        else dispatch(lateBound.getTarnisRealtimeActions().messageDeleted({ roomId, id: serverId }));
        return;
      } catch (failure) {
        log.warn('[messages/reread]', describeFailure(failure));
        return;
      } finally {
        endReading(reading);
      }
    }
  };

/** Like `rereadMessage`, but does nothing if the message isn't loaded and no thread of its room is open. */
export const rereadShownMessage =
  (roomId: number, serverId: number): AppThunk =>
  (dispatch, getState) => {
    const isInThread = getState().threads.panel?.roomId === roomId;
    if (isInThread || findMessageByServerId(getState(), roomId, serverId))
      void dispatch(rereadMessage(roomId, serverId));
  };
