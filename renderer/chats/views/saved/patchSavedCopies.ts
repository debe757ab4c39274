import { recordChange } from '../../../conversation/store/messageLoadOrder';
import { updateMessage } from '../../../conversation/store/messageUpdates';
import { findMessageKeyByServerId } from '../../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../../foundation/store/store';
import { selectThreadPanel } from '../../../threads/threadsSelectors';
import { threadsActions } from '../../../threads/threadsSlice';
import { findChatByRoomId } from '../../store/findChatByRoomId';

interface Change {
  roomId: number | null;
  serverId: number;
  saved: boolean;
}

/** Updates a message in the conversation and in the open thread, which both show whether it is saved. */
export const patchSavedCopies =
  ({ roomId, serverId, saved }: Change): AppThunk =>
  (dispatch, getState) => {
    const openRoomId = selectThreadPanel(getState())?.roomId;
    if (openRoomId && (roomId === null || roomId === openRoomId)) {
      recordChange(openRoomId, serverId);
      dispatch(threadsActions.messagePatched({ serverId, patch: { saved } }));
    }
    const chat = roomId === null ? undefined : findChatByRoomId(getState(), roomId);
    const id = chat && findMessageKeyByServerId(getState(), chat.id, serverId);
    if (id) dispatch(updateMessage({ id, saved }));
  };
