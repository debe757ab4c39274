import { absoluteUrl, versionedAssetUrl } from '../../foundation/addresses';
import { stampOrNull } from './valueRules';

let tenantRoot: string | null = null;

/**
 * Returns the tenant's root URL, or "/" while no tenant is known. Reading it from local storage takes longer than the
 * rest of a record, so it is cached until the running task ends. The tenant can't change before that.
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
 * Returns the URL of a user's or room's photo. It contains the photo's version, so that a new photo doesn't come from
 * the cache. Empty when there is no photo.
 */
export function photoUrl(address: unknown, version: unknown): string {
  if (typeof address !== 'string' || !address) return '';
  const absolute = address.startsWith('/') ? tenantRootUrl() + address.slice(1) : address;
  // The usual case: nothing needs encoding, and there is no signed query that a version could break.
  const isPlain = typeof version === 'number' && !address.includes('?') && !address.includes('#');
  return isPlain ? `${absolute}?v=${version}` : versionedAssetUrl(absolute, stampOrNull(version));
}

/** Like `photoUrl`, but null when there is no photo. */
export const photoUrlOrNull = (address: unknown, version: unknown): string | null => photoUrl(address, version) || null;
