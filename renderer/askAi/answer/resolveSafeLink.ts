const SAFE = ['https:', 'http:', 'mailto:'];
// biome-ignore lint/suspicious/noControlCharactersInRegex: they hide where a link leads
const UNSAFE = /[\u0000-\u0020\\]/;

function baseOf(domain: string): string | undefined {
  if (!domain) return undefined;
  const { protocol, origin } = new URL(domain.includes('://') ? domain : `https://${domain}`);
  if (protocol !== 'https:' && protocol !== 'http:') throw new Error('Not a web address');
  return origin;
}

/** The whole address of a link that may leave the app in a copy; null for all that could do harm. */
export function resolveSafeLink(href: string, domain: string): string | null {
  const link = href.trim();
  if (!link || link.startsWith('//') || UNSAFE.test(link)) return null;
  try {
    const address = new URL(link, baseOf(domain));
    return SAFE.includes(address.protocol) ? address.href : null;
  } catch {
    return null;
  }
}
