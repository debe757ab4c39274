import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { withMention } from '../mentions/withMention';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * Turns a typed name such as "@isa" into a mention if the user sent the message before the suggestions had arrived.
 * Also updates the message in the chat.
 */
export const withAwaitedMention =
  (args: SendArguments, clientUuid: string): AppThunk<Promise<SendArguments>> =>
  async (dispatch, getState) => {
    const { awaitedMention: word, message = '', teamId } = args;
    if (!word) return args;
    const known = { ...args, message: await dispatch(withMention(message, word, teamId)), awaitedMention: undefined };
    const send = getState().sendBar.pendingSends[clientUuid];
    if (!send) return known;
    const { message: text, mentionTags, bodyWithGroups } = buildOptimisticCopy(known, { clientUuid, createdAt: 0 });
    const copy = { ...send.copy, message: text, mentionTags, bodyWithGroups };
    dispatch(updateMessage({ id: copy.id, message: text, mentionTags, bodyWithGroups }));
    dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: known, copy });
    return known;
  };
