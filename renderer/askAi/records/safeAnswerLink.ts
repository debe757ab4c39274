const UNSAFE = /[\s\\<>"\p{Cc}]/u;

export const isAppPath = (link: string): boolean => /^\/(?!\/)/.test(link);

function isWebAddress(link: string): boolean {
  if (!/^https?:\/\//i.test(link)) return false;
  const address = URL.parse(link);
  return Boolean(address?.hostname) && !address?.username && !address?.password;
}

/** The one rule for links in answers: a path of the app, or a web address that hides nothing; null for all else. */
export function safeAnswerLink(value: unknown): string | null {
  if (typeof value !== 'string' || UNSAFE.test(value)) return null;
  return isAppPath(value) || isWebAddress(value) ? value : null;
}
