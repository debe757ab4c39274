/*
 * Converts between whole records and the framed pieces of a log. A piece has 7 bytes of header
 * (checksum, length, kind) and never crosses the edge of a 32,768-byte block, so both functions
 * derive the room left from the position alone.
 */
import { storedChecksum } from './crc32c';

const BLOCK = 32_768;
const HEADER = 7;

/** How a piece stands in its record. */
const WHOLE = 1;
const FIRST = 2;
const MIDDLE = 3;
const LAST = 4;

/**
 * The records of a log. One that was being written when the browser was ended is left out, as the browser itself does;
 * anything else that doesn't fit is an error.
 */
export function readRecords(log: Buffer): Buffer[] {
  const records: Buffer[] = [];
  let pieces: Buffer[] = [];
  for (let at = 0; at + HEADER <= log.length; ) {
    const left = BLOCK - (at % BLOCK);
    const length = log.readUInt16LE(at + 4);
    const kind = log[at + 6] as number;
    // Fewer than 7 bytes before the edge can't hold a header, so they are filler.
    if (left < HEADER || (kind === 0 && length === 0)) {
      at += left;
      continue;
    }
    if (HEADER + length > left) throw new Error('A log is damaged.');
    const end = at + HEADER + length;
    // The last piece is cut off. Pieces gathered for its record are dropped with it.
    if (end > log.length) break;
    const content = log.subarray(at + HEADER, end);
    if (storedChecksum(log.subarray(at + 6, at + 7), content) !== log.readUInt32LE(at)) {
      throw new Error('A log is damaged.');
    }
    if (kind === WHOLE || kind === FIRST) pieces = [];
    pieces.push(content);
    if (kind === WHOLE || kind === LAST) records.push(Buffer.concat(pieces));
    at = end;
  }
  return records;
}

export function writeRecords(records: readonly Buffer[]): Buffer {
  const written: Buffer[] = [];
  let size = 0;
  const write = (part: Buffer) => {
    written.push(part);
    size += part.length;
  };
  for (const record of records) {
    // A record of 40,000 bytes in an empty log becomes 32,761 bytes as `FIRST` and 7,239 as
    // `LAST`. An empty record still gets one `WHOLE` piece.
    for (let [rest, isFirst, isLast] = [record, true, false]; !isLast; isFirst = false) {
      if (BLOCK - (size % BLOCK) < HEADER) write(Buffer.alloc(BLOCK - (size % BLOCK)));
      const content = rest.subarray(0, BLOCK - (size % BLOCK) - HEADER);
      rest = rest.subarray(content.length);
      isLast = rest.length === 0;
      const header = Buffer.alloc(HEADER);
      header.writeUInt16LE(content.length, 4);
      header[6] = isFirst ? (isLast ? WHOLE : FIRST) : isLast ? LAST : MIDDLE;
      // The checksum covers the kind, so that byte must be set before.
      header.writeUInt32LE(storedChecksum(header.subarray(6), content));
      write(header);
      write(content);
    }
  }
  return Buffer.concat(written);
}
