import { DRIVE_LOOPBACK_HOSTS } from '../../../common/isAllowedDriveUrl';
import { NativeDriveError } from './NativeDriveError';

/** The scheme, host and port of a tenant's address; fails for anything that holds more, or isn't safe to send a session to. */
export function normalizeDriveOrigin(text: string): string {
  const address = URL.parse(text);
  const isSafe =
    address?.protocol === 'https:' ||
    (address?.protocol === 'http:' && DRIVE_LOOPBACK_HOSTS.includes(address.hostname));
  // The parsed parts forget a "?" or "#" that nothing follows.
  const isBare = address && !address.username && !address.password && address.pathname === '/' && !/[?#]/.test(text);
  if (!isSafe || !isBare) throw new NativeDriveError('Invalid server address.', { code: 'invalid_origin' });
  return address.origin;
}
