/**
 * Computes a CRC-32C byte by byte from a table, then rotates and shifts it by a constant.
 */
const POLYNOMIAL = 0x82f63b78;
const MASK_DELTA = 0xa282ead8;

const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit += 1) value = value & 1 ? (value >>> 1) ^ POLYNOMIAL : value >>> 1;
  return value;
});

/** The Castagnoli checksum in the turned form in which the databases store it. */
export function storedChecksum(...parts: readonly Uint8Array[]): number {
  let value = 0xffffffff;
  // The value carries over, so several parts give the checksum of their concatenation.
  for (const part of parts) {
    for (let at = 0; at < part.length; at += 1) {
      value = (table[(value ^ (part[at] as number)) & 0xff] as number) ^ (value >>> 8);
    }
  }
  value = (value ^ 0xffffffff) >>> 0;
  // `>>> 0` wraps the sum to 32 unsigned bits.
  return (((value >>> 15) | (value << 17)) + MASK_DELTA) >>> 0;
}
