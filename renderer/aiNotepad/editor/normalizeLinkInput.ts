const SCHEME = /^(?:mailto:|https?:\/\/)/i;
const MAIL = /^[^@\s]+@[a-z0-9-]+(?:\.[a-z0-9-]+)+$/i;
const DOMAIN = /^(?:www\.)?[a-z0-9-]+(?:\.[a-z0-9-]+)*\.[a-z]{2,}(?:\/\S*)?$/i;
/** For example localhost:8080, where the part before the colon isn't a scheme. */
const HOST_AND_PORT = /^(?:localhost|[a-z0-9-]+(?:\.[a-z0-9-]+)+):\d+(?:[/?#]|$)/i;

/**
 * Returns the web or email address in a text, with mailto: before an email address. Empty for other texts, and for
 * addresses with a port but no scheme.
 */
export function normalizeLinkInput(given: string): string {
  const text = given.trim();
  if (!text || /\s/.test(text)) return '';
  if (SCHEME.test(text)) return text;
  if (MAIL.test(text)) return `mailto:${text}`;
  return DOMAIN.test(text) ? text : '';
}

/**
 * Returns the address for a link. If the user typed no scheme, adds mailto: before an email address and https:// before
 * any other text, because the link would otherwise point to a file of this app.
 */
export function linkAddress(typed: string): string {
  const text = typed.trim();
  const address = normalizeLinkInput(text) || text;
  const hasScheme = /^[a-z][a-z0-9+.-]*:/i.test(address) && !HOST_AND_PORT.test(address);
  return hasScheme || !address ? address : `https://${address}`;
}
