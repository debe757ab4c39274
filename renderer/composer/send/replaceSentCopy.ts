import { lateBound } from '../../foundation/lateBound';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../foundation/store/store';
import { toThreadMessage } from '../../server/chatAdapters/threads';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { threadsActions } from '../../threads/threadsSlice';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** Replaces the local copy of a message with the server's version, as if its realtime event had arrived. */
export const replaceSentCopy =
  (
    { chatId, teamId, isGroupChat = true, threadRootId }: SendArguments,
    message: Payload,
    clientUuid: string,
  ): AppThunk =>
  (dispatch, getState) => {
    if (threadRootId) {
      // For now, only the thread shows the reply. The channel and its reply count are updated when the realtime event
      // arrives.
      const reply = toThreadMessage(message, { teamId: teamId ?? undefined, isGroupChat, chatId: chatId ?? undefined });
      const { deleted } = getState().messages;
      if (reply && !deleted.has(messageAddress({ teamId, serverId: reply.serverId })))
        dispatch(threadsActions.replyReceived({ rootServerId: threadRootId, reply: { ...reply, clientUuid } }));
    } else {
      const { messageCreated } = lateBound.getTarnisRealtimeActions();
      dispatch(messageCreated({ roomId: teamId, message: { ...message, client_uuid: clientUuid } }));
    }
    dispatch({ type: types.TARNIS_MARK_SEND_SENT, clientUuid });
  };
