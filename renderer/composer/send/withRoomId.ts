import { lateBound } from '../../foundation/lateBound';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import type { SleepWatch } from '../../server/lostResponses/watchSleep';
import { chatMediaUploadStarted } from '../uploads/chatMediaUploadSlice';
import { toUploadItem } from '../uploads/toUploadItem';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * Adds the room's ID to a message. For the first message to a user, waits until the server has created the room.
 * Rejects if the server refuses to create it.
 */
export const withRoomId =
  (args: SendArguments, clientUuid: string): AppThunk<Promise<SendArguments>> =>
  async (dispatch, getState) => {
    const { chatId, teamId } = args;
    if (teamId || !chatId) return args;
    const placed = { ...args, teamId: await dispatch(lateBound.getChatsActions().roomOfChat(chatId)) };
    // Stores the room with the message, because the app searches that room for the message after a restart.
    const send = getState().sendBar.pendingSends[clientUuid];
    if (send) dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: placed });
    return placed;
  };

/**
 * Waits until the server has created the room of a new chat, because the files of its first message can't be uploaded
 * before that. Null when the user has cancelled the message or signed out.
 */
export const waitForRoom =
  (given: SendArguments, clientUuid: string, sleep: SleepWatch): AppThunk<Promise<SendArguments | null>> =>
  async (dispatch, getState) => {
    const { chatId, teamId, attachments = [] } = given;
    if (teamId || !chatId) return given;
    // Shows the files as uploading while the room is being created, so that the user can cancel the message.
    const items = attachments.map(toUploadItem);
    dispatch(chatMediaUploadStarted({ chatId: clientUuid, placeKey: chatId, roomId: 0, items }));
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => stillSignedIn() && getState().chatMediaUpload[clientUuid] !== undefined;
    const send = () => dispatch(withRoomId(given, clientUuid));
    try {
      const args = await repeatUntilKnown({ tag: '[SendBar/room]', send, isWanted, isPatient: true, sleep });
      return isWanted() ? args : null;
    } catch (failure) {
      if (!isWanted()) return null;
      throw failure;
    }
  };
