/*
 * Turns the lines of the weekly summary into translated sentences. A map picks the function for
 * the kind of a line, and that function returns null if the numbers or names it needs are missing
 * or not positive. Callers must therefore drop the nulls. The plural helper is also used by other
 * cards.
 */
import type { PlaceholderValues } from '../../../common/fillPlaceholders';
import { appLanguageLocale } from '../../foundation/dates/formatInZone';
import { joinPhrases } from '../../foundation/text/phrases';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { WeekLine } from '../homeSchemas';

/** For example "A, B, and C". */
const formatNameList = (names: readonly string[]): string =>
  new Intl.ListFormat(appLanguageLocale(), { type: 'conjunction' }).format(names);

/** Returns the singular text for 1, and otherwise the plural text. */
export const pluralKey = (key: string, count: number, values: PlaceholderValues = {}): string =>
  translateFormat(count === 1 ? `${key}_one` : key, { count, ...values });

function recognizedBy({ names, count }: WeekLine): string | null {
  if (!names?.length) return null;
  // The names are part of the count: a count of 5 with 2 names leaves 3 more. A missing count
  // gives a negative number, which selects the text without a remainder.
  const more = (count ?? 0) - names.length;
  const values = { names: formatNameList(names), count: more };
  return translateFormat(more > 0 ? 'home_week_recognized_more' : 'home_week_recognized', values);
}

function messages({ sent, received, conversations, top }: WeekLine): string | null {
  const total = (sent ?? 0) + (received ?? 0);
  if (total <= 0) return null;
  const written = (count: number | null | undefined) => (count ?? 0).toLocaleString(appLanguageLocale());
  const values = { total: written(total), sent: written(sent), received: written(received) };
  const names = (top ?? []).map(({ type, name }) => (type === 'room' ? `#${name}` : name));
  // The plural follows the number of conversations, not of messages: 3 sent and 4 received in 1
  // conversation give a total of 7 but the singular key. A total of 1 has its own sentence, which
  // needs no conversation count.
  return joinPhrases(
    total === 1
      ? translateFormat('home_week_single_message', values)
      : pluralKey('home_week_messages', conversations ?? 0, { ...values, conversations: written(conversations) }),
    names.length > 0 && translateFormat('home_week_most_with', { names: formatNameList(names) }),
  );
}

function postAcknowledged({ acknowledged, of, room_name: room }: WeekLine): string | null {
  return acknowledged && acknowledged > 0 && room
    ? translateFormat('home_week_acknowledged', { acknowledged, of: of ?? 0, room })
    : null;
}

function clipWatched({ views, viewers, title }: WeekLine): string | null {
  if (!views || views < 0 || !title) return null;
  if (views === 1) return translateFormat('home_week_clip_once', { title });
  // A single view was handled above, so this is about repeated views: 4 views by 1 viewer need
  // another text than 4 views by 3.
  const key = viewers === 1 ? 'home_week_clip_one_viewer' : 'home_week_clip';
  return translateFormat(key, { title, views, viewers: viewers ?? 0 });
}

function meetings({ meetings: count, noted, action_items: items }: WeekLine): string | null {
  if (!count || count < 0) return null;
  const notes = items && items > 0 ? 'home_week_notes' : 'home_week_notes_no_items';
  return joinPhrases(
    pluralKey('home_week_meetings', count),
    noted && noted > 0 && translateFormat(notes, { noted, items: items ?? 0 }),
  );
}

/**
 * For kinds that need just one number. Zero, negative and missing counts all give null.
 */
const counted = (key: string, count: number | null | undefined) => (count && count > 0 ? pluralKey(key, count) : null);

/**
 * Keys are the `kind` values of the lines. A kind that is not listed here finds no function and
 * ends as null, so it is left out of the summary instead of causing an error.
 */
const sentences = new Map<string, (line: WeekLine) => string | null>([
  ['recognized_by', recognizedBy],
  ['messages', messages],
  ['post_acknowledged', postAcknowledged],
  ['clip_watched', clipWatched],
  ['meetings', meetings],
  ['first_conversations', ({ count }) => counted('home_week_first', count)],
  ['mentions', ({ count }) => counted('home_week_mentions', count)],
  ['reactions', ({ received }) => counted('home_week_reactions', received)],
]);

/** Converts a line of the weekly summary to a sentence. Null when there is nothing to say. */
export const weekLineText = (line: WeekLine): string | null => sentences.get(line.kind)?.(line) ?? null;
