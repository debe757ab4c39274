import { updateMessage } from '../../conversation/store/messageUpdates';
import { editorHtmlToMarkup, mentionPillHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { findMention } from '../mentions/mentionsSuggestionsActions';
import type { MentionSuggestion } from '../mentions/toMentionSuggestions';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import { sentAt } from './sentAt';

/** A message goes without its mention when it takes longer to hear who is meant. */
const MOST_MS = 5000;
const ASK_AGAIN_MS = 1000;

/** Nothing when nobody is called so, or when the server doesn't say it in time. */
const findInTime =
  (word: string, roomId: SendArguments['teamId']): AppThunk<Promise<MentionSuggestion | undefined>> =>
  async (dispatch) => {
    let isTooLate = false;
    const ask = async (): Promise<MentionSuggestion | undefined> => {
      while (!isTooLate) {
        try {
          return await dispatch(findMention(word, roomId));
        } catch {
          await sleep(ASK_AGAIN_MS);
        }
      }
    };
    const found = await Promise.race([ask(), sleep(MOST_MS)]);
    isTooLate = true;
    return found ?? undefined;
  };

function toMarkup({ kind, user_mention: key, mention_id: id = key, human_mention: name }: MentionSuggestion): string {
  return editorHtmlToMarkup(mentionPillHtml({ key, id, name, kind: kind === 'channel' ? kind : 'mention' })).body;
}

/** The message with the mention in the place of its first such word. */
function replaceWord(message: string, word: string, mention: string): string {
  const place = ` ${message} `.replaceAll(/\s/g, ' ').indexOf(` ${word} `);
  return place < 0 ? message : message.slice(0, place) + mention + message.slice(place + word.length);
}

/**
 * A message that was sent before its writer had seen whom a word mentions. Whole groups are never meant: they are asked about
 * first.
 */
export const withAwaitedMention =
  (args: SendArguments, clientUuid: string): AppThunk<Promise<SendArguments>> =>
  async (dispatch, getState) => {
    const { awaitedMention: word, message = '', teamId } = args;
    if (!word) return args;
    const found = await dispatch(findInTime(word, teamId));
    const isMeant = found && (!found.kind || found.kind === 'channel');
    const known = { ...args, awaitedMention: undefined };
    if (isMeant) known.message = replaceWord(message, word, toMarkup(found));
    const send = getState().sendBar.pendingSends[clientUuid];
    if (!send) return known;
    const copy = buildOptimisticCopy(known, { clientUuid, createdAt: sentAt(getState(), send) });
    const text = { message: copy.message, mentionTags: copy.mentionTags, bodyWithGroups: copy.bodyWithGroups };
    dispatch(updateMessage({ id: copy.id, ...text }));
    const reply = send.reply && { ...send.reply, ...text };
    dispatch({ ...send, type: types.TARNIS_TRACK_PENDING_SEND, args: known, reply });
    return known;
  };
