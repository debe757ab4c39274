import { DRIVE_LOOPBACK_HOSTS } from '../../../common/isAllowedDriveUrl';
import { NativeDriveError } from './NativeDriveError';

/**
 * Returns the origin of a tenant's address. Throws when the address also has a path, query or user name, or when it
 * isn't safe to send a session token there.
 */
export function normalizeDriveOrigin(text: string): string {
  const address = URL.parse(text);
  const isSafe =
    address?.protocol === 'https:' ||
    (address?.protocol === 'http:' && DRIVE_LOOPBACK_HOSTS.includes(address.hostname));
  // Searches the whole text for "?" and "#", because `search` and `hash` are empty when nothing follows these
  // characters.
  const isBare = address && !address.username && !address.password && address.pathname === '/' && !/[?#]/.test(text);
  if (!isSafe || !isBare) throw new NativeDriveError('Invalid server address.', { code: 'invalid_origin' });
  return address.origin;
}
