import { lateBound } from '../../foundation/lateBound';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import type { SleepWatch } from '../../server/lostAnswers/watchSleep';
import { chatMediaUploadStarted } from '../uploads/chatMediaUploadSlice';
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
    const { chatId, teamId } = args;
    if (teamId || !chatId) return args;
    const placed = { ...args, teamId: await dispatch(lateBound.getChatsActions().roomOfChat(chatId)) };
    // After a restart it is looked for in that room.
    const send = getState().sendBar.pendingSends[clientUuid];
    if (send) dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: placed });
    return placed;
  };

/** A first message with files waits for its room before they are uploaded. Null when it was cancelled. */
export const untilInItsRoom =
  (given: SendArguments, clientUuid: string, sleep: SleepWatch): AppThunk<Promise<SendArguments | null>> =>
  async (dispatch, getState) => {
    const { chatId, teamId, attachments = [] } = given;
    if (teamId || !chatId) return given;
    // The box shows the files as under way, and can cancel them, from now on.
    const items = attachments.map(toUploadItem);
    dispatch(chatMediaUploadStarted({ chatId: clientUuid, placeKey: chatId, roomId: 0, items }));
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => stillSignedIn() && getState().chatMediaUpload[clientUuid] !== undefined;
    const send = () => dispatch(inItsRoom(given, clientUuid));
    try {
      const args = await repeatUntilKnown({ tag: '[SendBar/room]', send, isWanted, isPatient: true, sleep });
      return isWanted() ? args : null;
    } catch (failure) {
      if (!isWanted()) return null;
      throw failure;
    }
  };
