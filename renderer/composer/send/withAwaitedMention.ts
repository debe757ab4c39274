import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { withMention } from '../mentions/withMention';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import { sentAt } from './sentAt';

/** A message that was sent before its writer had seen whom a word mentions, and its copy with it. */
export const withAwaitedMention =
  (args: SendArguments, clientUuid: string): AppThunk<Promise<SendArguments>> =>
  async (dispatch, getState) => {
    const { awaitedMention: word, message = '', teamId } = args;
    if (!word) return args;
    const known = { ...args, message: await dispatch(withMention(message, word, teamId)), awaitedMention: undefined };
    const send = getState().sendBar.pendingSends[clientUuid];
    if (!send) return known;
    const copy = buildOptimisticCopy(known, { clientUuid, createdAt: sentAt(getState(), send) });
    const text = { message: copy.message, mentionTags: copy.mentionTags, bodyWithGroups: copy.bodyWithGroups };
    dispatch(updateMessage({ id: copy.id, ...text }));
    const reply = send.reply && { ...send.reply, ...text };
    dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: known, reply });
    return known;
  };
