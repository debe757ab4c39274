import { LINK_SCHEMES } from '../links/linkSchemes';

const PATH = /^\/notes\/(\d+)\/?$/;

/** The note that a link of our own scheme names, as "…://notepad/notes/42"; null for any other text. */
export function parseNoteDeepLink(text: unknown): string | null {
  const scheme = `${LINK_SCHEMES[0]}:`;
  if (typeof text !== 'string' || !text.toLowerCase().startsWith(`${scheme}//`)) return null;
  const address = URL.parse(text.trim());
  if (address?.protocol !== scheme || address.host.toLowerCase() !== 'notepad') return null;
  const number = Number(PATH.exec(address.pathname)?.[1]);
  return Number.isSafeInteger(number) && number > 0 ? String(number) : null;
}
