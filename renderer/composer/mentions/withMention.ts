import { editorHtmlToMarkup, mentionPillHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { findMention } from './mentionsSuggestionsActions';
import type { MentionSuggestion } from './toMentionSuggestions';

type RoomId = Parameters<typeof findMention>[1];

/** A text goes without its mention when it takes longer to hear who is meant. */
const MOST_MS = 5000;
const ASK_AGAIN_MS = 1000;

/** Nothing when nobody is called so, or when the server doesn't say it in time. */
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
 * A text in mention markup whose writer ended it before they had seen whom a word mentions: the mention takes the place of the
 * first such word. Whole groups are never meant: they are asked about first.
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
