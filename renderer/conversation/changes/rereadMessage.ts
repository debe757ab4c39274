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

/** A message as the server has it; null when it is gone there. */
export const lookUpMessage =
  (roomId: number, serverId: number): AppThunk<Promise<Message | null>> =>
  async (_dispatch, getState) => {
    const payload = await readOneMessage(getState().auth.sessionId, roomId, serverId);
    return payload && toMessage(payload, { teamId: roomId, isGroupChat: true });
  };

/** Shows a message as the server has it now. */
export const rereadMessage =
  (roomId: number, serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    for (let readings = 0; readings < MOST_READINGS; readings += 1) {
      const reading = beginReading();
      try {
        const message = await dispatch(lookUpMessage(roomId, serverId));
        if (!stillSignedIn()) return;
        // What was pushed meanwhile is newer than the answer.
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

/** The same, where a list or the open thread shows the message. */
export const rereadShownMessage =
  (roomId: number, serverId: number): AppThunk =>
  (dispatch, getState) => {
    const isInThread = getState().threads.panel?.roomId === roomId;
    if (isInThread || findMessageByServerId(getState(), roomId, serverId))
      void dispatch(rereadMessage(roomId, serverId));
  };
