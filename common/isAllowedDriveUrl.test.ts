/*
 * Checks `isAllowedDriveUrl` against a table of addresses, each paired with the verdict it must
 * return.
 */
import { expect, it } from 'vitest';
import { isAllowedDriveUrl } from './isAllowedDriveUrl';

// The rejected `localhost` rows show that the whole host name must match, and that user info
// before `@` isn't the host.
it.each([
  ['https://files.example.com/a?b=c#d', true],
  ['HTTPS://FILES.EXAMPLE.COM', true],
  ['http://localhost:3000/a', true],
  ['http://127.0.0.1/a', true],
  ['http://[::1]:8080/a', true],
  ['http://files.example.com/a', false],
  ['http://localhost.example.com/a', false],
  ['https://name@files.example.com/a', false],
  ['https://:secret@files.example.com/a', false],
  ['http://localhost@files.example.com/a', false],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
  ['/api/v1/drive', false],
  ['', false],
])('allows the drive address "%s": %s', (address, allowed) => {
  expect(isAllowedDriveUrl(address)).toBe(allowed);
});
