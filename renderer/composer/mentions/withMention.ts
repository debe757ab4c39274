import { editorHtmlToMarkup, mentionPillHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { findMention } from './mentionsSuggestionsActions';
import type { MentionSuggestion } from './toMentionSuggestions';

type RoomId = Parameters<typeof findMention>[1];

/** Time limit for finding the user or channel of a mention. After that, the message is sent with the typed word. */
const MOST_MS = 5000;
const ASK_AGAIN_MS = 1000;

/**
 * Finds the user or channel for a word such as @isa. Undefined when no name fits, or when the server doesn't respond in
 * time.
 */
const findInTime =
  (word: string, roomId: RoomId): AppThunk<Promise<MentionSuggestion | undefined>> =>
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

/**
 * Replaces the first occurrence of a word such as @isa with a mention, for a message that was sent before the
 * suggestions arrived. Never mentions groups, because the user would have to confirm the message first.
 */
export const withMention =
  (text: string, word: string, roomId: RoomId): AppThunk<Promise<string>> =>
  async (dispatch) => {
    const found = await dispatch(findInTime(word, roomId));
    const isMeant = found && (!found.kind || found.kind === 'channel');
    const place = ` ${text} `.replaceAll(/\s/g, ' ').indexOf(` ${word} `);
    if (!isMeant || place < 0) return text;
    return text.slice(0, place) + toMarkup(found) + text.slice(place + word.length);
  };
