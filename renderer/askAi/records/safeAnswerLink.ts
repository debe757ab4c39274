const UNSAFE = /[\s\\<>"\p{Cc}]/u;

export const isAppPath = (link: string): boolean => /^\/(?!\/)/.test(link);

function isWebAddress(link: string): boolean {
  if (!/^https?:\/\//i.test(link)) return false;
  const address = URL.parse(link);
  return Boolean(address?.hostname) && !address?.username && !address?.password;
}

/**
 * Returns the link if it is safe: a path in the app, or a web address without a user name or password. Null otherwise.
 */
export function safeAnswerLink(value: unknown): string | null {
  if (typeof value !== 'string' || UNSAFE.test(value)) return null;
  return isAppPath(value) || isWebAddress(value) ? value : null;
}
