const SAFE = ['https:', 'http:', 'mailto:'];
// biome-ignore lint/suspicious/noControlCharactersInRegex: these characters can hide the real target of a link
const UNSAFE = /[\u0000-\u0020\\]/;

function baseOf(domain: string): string | undefined {
  if (!domain) return undefined;
  const { protocol, origin } = new URL(domain.includes('://') ? domain : `https://${domain}`);
  if (protocol !== 'https:' && protocol !== 'http:') throw new Error('Not a web address');
  return origin;
}

/** Returns the full address of a link in copied text. Null when the address is invalid or could be harmful. */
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
