import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { readOneMessage } from '../../server/chatService/messages';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { beginMessageLoad, endMessageLoad, hasChangedSince } from '../store/messageLoadOrder';
import { showServerVersion } from './updateShownMessage';

const MOST_LOADS = 3;

/** Loads a message from the server. Resolves to null when it no longer exists. */
export const lookUpMessage =
  (roomId: number, serverId: number): AppThunk<Promise<Message | null>> =>
  async (_dispatch, getState) => {
    const payload = await readOneMessage(getState().auth.sessionId, roomId, serverId);
    return payload && toMessage(payload, { teamId: roomId, isGroupChat: true });
  };

/** Loads the current version of a message from the server and shows it. */
export const reloadMessage =
  (roomId: number, serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    for (let loads = 0; loads < MOST_LOADS; loads += 1) {
      const loadNumber = beginMessageLoad();
      try {
        const message = await dispatch(lookUpMessage(roomId, serverId));
        if (!stillSignedIn()) return;
        // The message has changed since the request was sent, for example through a push event. The response may be
        // older than this change, so the message is loaded again.
        if (hasChangedSince(roomId, serverId, loadNumber)) continue;
        if (message) dispatch(showServerVersion(roomId, serverId, message));
        else dispatch(lateBound.getTarnisRealtimeActions().messageDeleted({ roomId, id: serverId }));
        return;
      } catch (failure) {
        log.warn('[messages/reload]', describeFailure(failure));
        return;
      } finally {
        endMessageLoad(loadNumber);
      }
    }
  };

/** Like `reloadMessage`, but does nothing if the message isn't loaded and no thread of its room is open. */
export const reloadShownMessage =
  (roomId: number, serverId: number): AppThunk =>
  (dispatch, getState) => {
    const isInThread = getState().threads.panel?.roomId === roomId;
    if (isInThread || findMessageByServerId(getState(), roomId, serverId))
      void dispatch(reloadMessage(roomId, serverId));
  };
