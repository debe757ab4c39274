import { ByteReader } from './ByteReader';

/** Opens a block that was packed by the Snappy rules: pieces of plain bytes, and copies of what came before. */
export function unpackSnappy(packed: Buffer): Buffer {
  const reader = new ByteReader(packed);
  const result = Buffer.alloc(reader.number());
  let at = 0;
  while (!reader.isAtEnd) {
    const tag = reader.byte();
    const kind = tag & 3;
    let length = (tag >> 2) + 1;
    if (kind === 0) {
      if (length > 60) length = reader.take(length - 60).readUIntLE(0, length - 60) + 1;
      at += reader.take(length).copy(result, at);
      continue;
    }
    let distance: number;
    if (kind === 1) {
      length = ((tag >> 2) & 7) + 4;
      distance = ((tag >> 5) << 8) + reader.byte();
    } else distance = kind === 2 ? reader.take(2).readUInt16LE() : reader.take(4).readUInt32LE();
    if (distance === 0 || distance > at || at + length > result.length) throw new Error('A copy leads nowhere.');
    // The copied part may reach into what it writes itself.
    for (const end = at + length; at < end; at += 1) result[at] = result[at - distance] as number;
  }
  if (at !== result.length) throw new Error('A block ends early.');
  return result;
}
