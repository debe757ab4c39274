import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import { chatMediaUploadCleared, chatMediaUploadStarted } from '../uploads/chatMediaUploadSlice';
import { toUploadItem } from '../uploads/toUploadItem';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * A message with the room that it goes to. What is written to somebody for the first time waits here until the server has
 * made the room, and fails with its reason when there will be none.
 */
export const inItsRoom =
  (args: SendArguments, clientUuid: string): AppThunk<Promise<SendArguments>> =>
  async (dispatch, getState) => {
    const { chatId, teamId, attachments = [] } = args;
    if (teamId || !chatId) return args;
    const asking = dispatch(lateBound.getChatsActions().roomOfChat(chatId));
    if (attachments.length > 0) {
      // The box shows them as under way, and can cancel them, from now on.
      const items = attachments.map(toUploadItem);
      dispatch(chatMediaUploadStarted({ chatId: clientUuid, placeKey: chatId, roomId: 0, items }));
      asking.catch(() => dispatch(chatMediaUploadCleared({ chatId: clientUuid })));
    }
    const placed = { ...args, teamId: await asking };
    if (attachments.length > 0 && !getState().chatMediaUpload[clientUuid]) throw new Error('cancelled');
    // After a restart it is looked for in that room.
    const send = getState().sendBar.pendingSends[clientUuid];
    if (send) dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: placed });
    return placed;
  };
