import { emojiCatalogue } from './emojiData';

export interface EmojiHit {
  id: string;
  native: string;
  name: string;
}

interface EmojiRecord {
  id: string;
  name: string;
  keywords: string[];
  skins: { native: string }[];
}

const MOST_HITS = 8;
const SHORTEST_QUERY = 2;
/**
 * Minimum length of a query that can also match the middle of a name. Two letters would match too many names, for
 * example when the user types the emoticon :PP.
 */
const SHORTEST_INSIDE = 3;

function toHit(emoji: EmojiRecord | undefined): EmojiHit | undefined {
  const native = emoji?.skins[0]?.native;
  return emoji && native ? { id: emoji.id, native, name: emoji.name } : undefined;
}

const ownValue = <Value>(record: Record<string, Value>, key: string) =>
  Object.hasOwn(record, key) ? record[key] : undefined;

export function findEmojiByShortcode(name: string): EmojiHit | undefined {
  const data = emojiCatalogue()?.data;
  if (!data) return undefined;
  const id = name.toLowerCase();
  return toHit(ownValue(data.emojis, id) ?? ownValue(data.emojis, ownValue(data.aliases, id) ?? ''));
}

/**
 * Returns the rank of an emoji, where 0 is the best, and the length of its name. Among equal ranks, the shortest name
 * is suggested first. Null when the emoji doesn't match.
 */
function rank(emoji: EmojiRecord, aliases: readonly string[], query: string): [rank: number, length: number] | null {
  const names = [emoji.id, ...aliases];
  if (names.includes(query)) return [0, emoji.id.length];
  const begun = names.filter((name) => name.startsWith(query)).map(({ length }) => length);
  if (begun.length > 0) return [1, Math.min(...begun)];
  const hasBegun = (word: string) => word.toLowerCase().startsWith(query);
  if (emoji.name.split(/[\s-]+/).some(hasBegun)) return [2, emoji.id.length];
  if (emoji.keywords.some(hasBegun)) return [3, emoji.id.length];
  return query.length >= SHORTEST_INSIDE && emoji.id.includes(query) ? [4, emoji.id.length] : null;
}

export function searchEmojiShortcodes(text: string): EmojiHit[] {
  const catalogue = emojiCatalogue();
  const query = text.toLowerCase();
  if (!catalogue || query.length < SHORTEST_QUERY) return [];
  const ranked = Object.values(catalogue.data.emojis).flatMap((emoji: EmojiRecord) => {
    const place = rank(emoji, catalogue.aliasesById.get(emoji.id) ?? [], query);
    return place ? [{ emoji, place }] : [];
  });
  ranked.sort(
    (one, other) =>
      one.place[0] - other.place[0] || one.place[1] - other.place[1] || one.emoji.id.localeCompare(other.emoji.id),
  );
  return ranked.flatMap(({ emoji }) => toHit(emoji) ?? []).slice(0, MOST_HITS);
}
