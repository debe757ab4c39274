import { absoluteUrl, versionedAssetUrl } from '../../foundation/addresses';
import { stampOrNull } from './valueRules';

let tenantRoot: string | null = null;

/**
 * The address under which the tenant's own paths lie, "/" while no tenant is known. It is read from local storage, which
 * takes longer than all the rest of a record, so it is kept until the running task ends: no tenant changes within one.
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

/** A person's or room's picture, under an address that changes with the picture; empty without one. */
export function photoUrl(address: unknown, version: unknown): string {
  if (typeof address !== 'string' || !address) return '';
  const absolute = address.startsWith('/') ? tenantRootUrl() + address.slice(1) : address;
  // The usual case, with no signature to respect and nothing to encode.
  const isPlain = typeof version === 'number' && !address.includes('?') && !address.includes('#');
  return isPlain ? `${absolute}?v=${version}` : versionedAssetUrl(absolute, stampOrNull(version));
}

/** The same for records that keep null for no picture. */
export const photoUrlOrNull = (address: unknown, version: unknown): string | null => photoUrl(address, version) || null;
