import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { moveIntoPlaceSync } from '../../common/host/moveIntoPlace';
import { numberBytes, textBytes } from './ByteReader';
import { type Database, members, readDatabase, VALUE } from './readDatabase';
import { writeRecords } from './recordLog';

/** The file that names the database's own record, and with it all files that count. */
const CURRENT = 'CURRENT';

const nameOf = (number: number) => String(number).padStart(6, '0');

/** A log alone: the browser brings it into the order of its tables when it opens the database. */
function logOf({ records, lastChange }: Database): Buffer {
  const changes = records.map(({ key, value }, index) => {
    const head = Buffer.alloc(12);
    // Should the browser find this log beside the earlier files, it reads it as their newest changes, which change nothing.
    head.writeBigUInt64LE(lastChange + BigInt(index + 1));
    head.writeUInt32LE(1, 8);
    return Buffer.concat([head, Buffer.from([VALUE]), textBytes(key), textBytes(value)]);
  });
  return writeRecords(changes);
}

function recordOf({ order }: Database, logNumber: number): Buffer {
  const numbers: [member: number, value: number][] = [
    [members.log, logNumber],
    [members.earlierLog, 0],
    [members.nextFile, logNumber + 3],
    [members.lastChange, 0],
  ];
  const parts = [numberBytes(members.order), textBytes(order), ...numbers.flatMap((pair) => pair.map(numberBytes))];
  return writeRecords([Buffer.concat(parts)]);
}

const sameRecords = (one: Database, other: Database) =>
  one.records.length === other.records.length &&
  one.records.every(({ key, value }, index) => {
    const same = other.records[index];
    return Boolean(same?.key.equals(key) && same.value.equals(value));
  });

/** The database is the new files from the moment on in which its `CURRENT` names them. */
export function writeDatabase(folder: string, database: Database): void {
  const numbers = readdirSync(folder).map((name) => Number(/\d+/.exec(name)?.[0] ?? 0));
  const logNumber = Math.max(0, ...numbers) + 1;
  const log = `${nameOf(logNumber)}.log`;
  const record = `MANIFEST-${nameOf(logNumber + 1)}`;
  const current = `${nameOf(logNumber + 2)}.dbtmp`;
  const write = (name: string, content: Buffer | string) =>
    writeFileSync(join(folder, name), content, { mode: 0o600, flush: true });
  try {
    write(log, logOf(database));
    write(record, recordOf(database, logNumber));
    if (!sameRecords(database, readDatabase(folder, record)))
      throw new Error('The new files differ from the old ones.');
    write(current, `${record}\n`);
    moveIntoPlaceSync(join(folder, current), join(folder, CURRENT));
  } catch (error) {
    // On a full disk the browser needs the room.
    for (const name of [log, record, current]) rmSync(join(folder, name), { force: true });
    throw error;
  }
}

/**
 * Writes a database anew with what is in it. Its files also hold whatever was ever deleted, until the browser happens to tidy
 * them. Nobody may have it open. Wherever this is cut short the database is whole, with its earlier files or the new ones.
 */
export function rewriteDatabase(folder: string): void {
  if (!existsSync(folder)) return;
  const earlier = readdirSync(folder).filter((name) => name !== CURRENT);
  writeDatabase(folder, readDatabase(folder));
  for (const name of earlier) rmSync(join(folder, name), { force: true });
}
