/*
 * Walks through a table file from its end: the footer leads to an index block, and the values in
 * that block are the places of the data blocks. `readBlock` checks and unpacks a block, and
 * `entriesOf` splits it, for index and data alike. Entries come out lazily, so damage in a later
 * block is thrown only after earlier entries were handed out.
 */
import { ByteReader } from './ByteReader';
import { storedChecksum } from './crc32c';
import { unpackSnappy } from './unpackSnappy';

const FOOTER = 48;
const MAGIC = Buffer.from('57fb808b247547db', 'hex');

interface Place {
  start: number;
  length: number;
}

const placeOf = (reader: ByteReader): Place => ({ start: reader.number(), length: reader.number() });

function readBlock(file: Buffer, { start, length }: Place): Buffer {
  const reader = new ByteReader(file);
  reader.at = start;
  const content = reader.take(length);
  const packing = reader.take(1);
  if (storedChecksum(content, packing) !== reader.take(4).readUInt32LE()) throw new Error('A table is damaged.');
  if (packing[0] === 0) return content;
  if (packing[0] === 1) return unpackSnappy(content);
  throw new Error(`A table is packed in an unknown way (${packing[0]}).`);
}

function* entriesOf(block: Buffer): Generator<[key: Buffer, value: Buffer]> {
  // The block ends with 4-byte numbers and their count. With a count of 2, 12 bytes are cut off.
  const restarts = block.readUInt32LE(block.length - 4);
  const reader = new ByteReader(block.subarray(0, block.length - 4 * (restarts + 1)));
  let key = Buffer.alloc(0);
  while (!reader.isAtEnd) {
    const [shared, own, length] = [reader.number(), reader.number(), reader.number()];
    // Keys are stored as differences: after `apple`, 3 shared bytes and the own bytes `ly` give
    // `apply`.
    key = Buffer.concat([key.subarray(0, shared), reader.take(own)]);
    yield [key, reader.take(length)];
  }
}

/** All entries of a table file, by the keys that they have inside the database. */
export function* readTable(file: Buffer): Generator<[key: Buffer, value: Buffer]> {
  const footer = file.subarray(file.length - FOOTER);
  if (!footer.subarray(-MAGIC.length).equals(MAGIC)) throw new Error('This is no table.');
  const reader = new ByteReader(footer);
  // Skips the first place, because the index is named by the second.
  placeOf(reader);
  for (const [, place] of entriesOf(readBlock(file, placeOf(reader)))) {
    yield* entriesOf(readBlock(file, placeOf(new ByteReader(place))));
  }
}
