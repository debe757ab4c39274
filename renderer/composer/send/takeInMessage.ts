import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** The server has a message that was sent from here: it takes the place of its copy, as if its event had come. */
export const takeInMessage =
  (roomId: number | string, message: Payload, clientUuid: string): AppThunk =>
  (dispatch) => {
    const { messageCreated } = lateBound.getTarnisRealtimeActions();
    dispatch(messageCreated({ roomId, message: { ...message, client_uuid: clientUuid } }));
    dispatch({ type: types.TARNIS_MARK_SEND_SENT, clientUuid });
  };
