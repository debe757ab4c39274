import { LINK_SCHEMES } from '../links/linkSchemes';

const PATH = /^\/notes\/(\d+)\/?$/;

/**
 * Returns the note's ID from a deep link, for example 42 from a link that ends with ://notepad/notes/42. Null for any
 * other text.
 */
export function parseNoteDeepLink(text: unknown): string | null {
  const scheme = `${LINK_SCHEMES[0]}:`;
  const link = typeof text === 'string' ? text.trim() : '';
  if (!link.toLowerCase().startsWith(`${scheme}//`)) return null;
  const address = URL.parse(link);
  if (address?.protocol !== scheme || address.host.toLowerCase() !== 'notepad') return null;
  const number = Number(PATH.exec(address.pathname)?.[1]);
  return Number.isSafeInteger(number) && number > 0 ? String(number) : null;
}
