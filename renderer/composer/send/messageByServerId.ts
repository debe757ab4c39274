import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import { announce } from '../../realtime/featureHooks';
import type { Message } from '../../server/chatAdapters/records';
import { isPayload } from '../../server/chatAdapters/valueRules';

export { findMessageByServerId };

type Id = number | string;

/** Changes fields of a message in its chat and in the open thread. */
export const patchMessageByServerId =
  (roomId: Id, serverId: Id, patch: Partial<Message>): AppThunk =>
  (dispatch, getState) => {
    void dispatch(announce('messagePatched', { roomId, serverId: Number(serverId), patch }));
    const message = findMessageByServerId(getState(), roomId, serverId);
    if (message) dispatch(updateMessage({ ...patch, id: message.id }));
  };

/** Adds a message from a server response, as if its realtime event had arrived. */
export const ingestCreatedMessage =
  (roomId: Id, message: unknown): AppThunk =>
  (dispatch) => {
    if (isPayload(message)) dispatch(lateBound.getTarnisRealtimeActions().messageCreated({ roomId, message }));
  };
