import { absoluteUrl, versionedAssetUrl } from '../../foundation/addresses';
import { stampOrNull } from './valueRules';

let tenantRoot: string | null = null;

/**
 * Returns the tenant's root URL, or "/" while no tenant is known. The URL is cached for a moment, because reading local
 * storage for each of many records would be slow.
 */
export function tenantRootUrl(): string {
  if (tenantRoot === null) {
    tenantRoot = absoluteUrl('/');
    queueMicrotask(() => {
      tenantRoot = null;
    });
  }
  return tenantRoot;
}

/**
 * Returns the URL of a user's or room's photo. It contains the photo's version, so that the browser doesn't show an old
 * photo from its cache. Empty when there is no photo.
 */
export function photoUrl(address: unknown, version: unknown): string {
  if (typeof address !== 'string' || !address) return '';
  const absolute = address.startsWith('/') ? tenantRootUrl() + address.slice(1) : address;
  // A URL with a query may be signed, and an added version would make the signature invalid. Such URLs need the slower
  // `versionedAssetUrl`.
  const isPlain = typeof version === 'number' && !address.includes('?') && !address.includes('#');
  return isPlain ? `${absolute}?v=${version}` : versionedAssetUrl(absolute, stampOrNull(version));
}

/** Like `photoUrl`, but null when there is no photo. */
export const photoUrlOrNull = (address: unknown, version: unknown): string | null => photoUrl(address, version) || null;
