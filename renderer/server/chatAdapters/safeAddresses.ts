import { tenantRootUrl } from './photoUrl';
import { trimmedText } from './valueRules';

/** Returns a path on the tenant's website, to append to the website's URL. Null for other URLs. */
export function safeRelativePath(value: unknown): string | null {
  const path = trimmedText(value);
  return /^\/(?![/\\])/.test(path) ? path : null;
}

/** Returns the URL of an image. Null unless the image is loaded over HTTPS or from the tenant's own server. */
export function safeImageUrl(value: unknown): string | null {
  const address = trimmedText(value);
  if (!address) return null;
  const root = tenantRootUrl();
  const absolute = safeRelativePath(address) ? root + address.slice(1) : address;
  if (/^https:\/\//i.test(absolute)) return absolute;
  return root !== '/' && /^http:\/\//i.test(absolute) && absolute.startsWith(root) ? absolute : null;
}
