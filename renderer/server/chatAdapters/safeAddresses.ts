import { tenantRootUrl } from './photoUrl';
import { trimmedText } from './valueRules';

/** A path inside the tenant's site, null for whatever could lead out of it. */
export function safeRelativePath(value: unknown): string | null {
  const path = trimmedText(value);
  return /^\/(?![/\\])/.test(path) ? path : null;
}

/** Pictures come over a secure connection, or else from the tenant itself. */
export function safeImageUrl(value: unknown): string | null {
  const address = trimmedText(value);
  if (!address) return null;
  const root = tenantRootUrl();
  const absolute = safeRelativePath(address) ? root + address.slice(1) : address;
  if (/^https:\/\//i.test(absolute)) return absolute;
  return root !== '/' && /^http:\/\//i.test(absolute) && absolute.startsWith(root) ? absolute : null;
}
