const SCHEME = /^(?:mailto:|https?:\/\/)/i;
const MAIL = /^[^@\s]+@[a-z0-9-]+(?:\.[a-z0-9-]+)+$/i;
const DOMAIN = /^(?:www\.)?[a-z0-9-]+(?:\.[a-z0-9-]+)*\.[a-z]{2,}(?:\/\S*)?$/i;
/** What stands before the colon is no scheme. */
const HOST_AND_PORT = /^(?:localhost|[a-z0-9-]+(?:\.[a-z0-9-]+)+):\d+(?:[/?#]|$)/i;

/** The address that a typed or selected text means; empty for what is none. */
export function normalizeLinkInput(given: string): string {
  const text = given.trim();
  if (!text || /\s/.test(text)) return '';
  if (SCHEME.test(text)) return text;
  if (MAIL.test(text)) return `mailto:${text}`;
  return DOMAIN.test(text) ? text : '';
}

/** The address that a link gets. One without its scheme would lead to a file of the page's own. */
export function linkAddress(typed: string): string {
  const text = typed.trim();
  const address = normalizeLinkInput(text) || text;
  const hasScheme = /^[a-z][a-z0-9+.-]*:/i.test(address) && !HOST_AND_PORT.test(address);
  return hasScheme || !address ? address : `https://${address}`;
}
