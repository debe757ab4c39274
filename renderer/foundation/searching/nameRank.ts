import { foldSpacedName } from '../../../common/foldName';

const WORD_START = /[\s.]+/;

const comparable = (name: string) => foldSpacedName(name).replace(/^#/, '');

/**
 * Returns how well a name matches a text, regardless of accents, capitals and dashes: 0 when the name begins with the
 * text, 1 when a later word does, and 2 when the text is elsewhere in the name. Null means no match.
 */
export function nameRank(name: string, text: string): number | null {
  const folded = comparable(name);
  const wanted = comparable(text);
  const at = folded.indexOf(wanted);
  if (at <= 0) return at < 0 ? null : 0;
  return folded.split(WORD_START).some((word) => word.startsWith(wanted)) ? 1 : 2;
}

/**
 * Returns how well a search result matches a text. Results whose name doesn't match come last, but those whose email
 * address begins with the text come first among them. Otherwise, "lena@acme.com" could find elena@acme.com first. If
 * the server sent no email addresses, the part before the "@" is compared with the names.
 */
export function matchRank({ name = '', email }: { name?: string; email?: string | null }, text: string): number {
  const rank = nameRank(name, text);
  if (rank !== null) return rank;
  if (email) return email.toLowerCase().startsWith(text.toLowerCase()) ? 3 : 4;
  return 3 + (nameRank(name, text.replace(/@.*/, '').replace(/[._]/g, ' ')) ?? 3);
}
