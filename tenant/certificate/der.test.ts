import { expect, test } from 'vitest';
import { integer, objectId, octets } from './der';

/**
 * These tests compare the exact bytes, because an encoding error is hard to notice otherwise: Node accepts the
 * certificate, and Chromium closes the connection without an error message.
 */
test.each([
  ['the length 127 in one byte', octets(Buffer.alloc(0x7f)), '047f'],
  ['the length 128 in two bytes', octets(Buffer.alloc(0x80)), '048180'],
  ['the length 255 in two bytes', octets(Buffer.alloc(0xff)), '0481ff'],
  ['the length 256 in three bytes', octets(Buffer.alloc(0x100)), '04820100'],
  ['a large number so that it isn’t read as negative', integer(Buffer.from([0x80])), '02020080'],
  ['a number without its leading zeros', integer(Buffer.from([0, 0, 0x12])), '020112'],
  ['an object id', objectId('1.2.840.10045.4.3.2'), '06082a8648ce3d040302'],
])('the DER encoder for certificates writes %s', (_, encoded, start) => {
  expect(encoded.toString('hex').startsWith(start)).toBe(true);
});
