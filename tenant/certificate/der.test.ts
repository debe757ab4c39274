import { expect, test } from 'vitest';
import { integer, objectId, octets } from './der';

/** If a certificate is encoded wrongly, Chromium closes the connection without an error, while Node accepts it. */
test.each([
  ['a short length', octets(Buffer.alloc(0x7f)), '047f'],
  ['a length of one byte', octets(Buffer.alloc(0x80)), '048180'],
  ['the longest of one byte', octets(Buffer.alloc(0xff)), '0481ff'],
  ['a length of two bytes', octets(Buffer.alloc(0x100)), '04820100'],
  ['a positive number', integer(Buffer.from([0x80])), '02020080'],
  ['a number with leading zeros', integer(Buffer.from([0, 0, 0x12])), '020112'],
  ['an object id', objectId('1.2.840.10045.4.3.2'), '06082a8648ce3d040302'],
])('encodes %s', (_, encoded, start) => {
  expect(encoded.toString('hex').startsWith(start)).toBe(true);
});
