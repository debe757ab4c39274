import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { moveIntoPlaceSync } from '../../common/host/moveIntoPlace';
import { numberBytes, textBytes } from './ByteReader';
import { type Database, members, readDatabase, VALUE } from './readDatabase';
import { writeRecords } from './recordLog';

const RECORD = 'MANIFEST-000001';
const LOG_NUMBER = 2;
const LOG = '000002.log';

/** A log alone: the browser brings it into the order of its tables when it opens the database. */
export function writeDatabase(folder: string, { order, records }: Database): void {
  mkdirSync(folder, { mode: 0o700 });
  const changes = records.map(({ key, value }, index) => {
    const head = Buffer.alloc(12);
    head.writeBigUInt64LE(BigInt(index + 1));
    head.writeUInt32LE(1, 8);
    return Buffer.concat([head, Buffer.from([VALUE]), textBytes(key), textBytes(value)]);
  });
  const numbers: [member: number, value: number][] = [
    [members.log, LOG_NUMBER],
    [members.earlierLog, 0],
    [members.nextFile, LOG_NUMBER + 1],
    [members.lastChange, 0],
  ];
  const record = Buffer.concat([
    numberBytes(members.order),
    textBytes(order),
    ...numbers.flatMap((pair) => pair.map(numberBytes)),
  ]);
  const write = (name: string, content: Buffer | string) =>
    writeFileSync(join(folder, name), content, { mode: 0o600, flush: true });
  write(LOG, writeRecords(changes));
  write(RECORD, writeRecords([record]));
  write('CURRENT', `${RECORD}\n`);
}

const freshOf = (folder: string) => `${folder}.fresh`;
const earlierOf = (folder: string) => `${folder}.earlier`;

const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });

/**
 * As long as the new files lie beside the earlier ones, they have not taken their place: a database that stands there all the
 * same was begun by a browser that found none. What can't be moved or removed stays, for the next start.
 */
function mendDatabase(folder: string): void {
  const [fresh, earlier] = [freshOf(folder), earlierOf(folder)];
  const isExchanged = existsSync(folder) && !existsSync(fresh);
  if (existsSync(earlier) && !isExchanged) {
    remove(folder);
    moveIntoPlaceSync(earlier, folder);
  }
  remove(fresh);
  remove(earlier);
}

const sameRecords = (one: Database, other: Database) =>
  one.records.length === other.records.length &&
  one.records.every(({ key, value }, index) => {
    const same = other.records[index];
    return Boolean(same?.key.equals(key) && same.value.equals(value));
  });

function exchange(folder: string): void {
  const database = readDatabase(folder);
  const fresh = freshOf(folder);
  writeDatabase(fresh, database);
  if (!sameRecords(database, readDatabase(fresh))) throw new Error('The new files differ from the old ones.');
  moveIntoPlaceSync(folder, earlierOf(folder));
  moveIntoPlaceSync(fresh, folder);
}

/**
 * Writes a database anew with what is in it. Its files also hold whatever was ever deleted, until the browser happens to tidy
 * them. Nobody may have it open. Where that fails the files stay as they were.
 */
export function rewriteDatabase(folder: string): void {
  mendDatabase(folder);
  if (!existsSync(folder)) return;
  try {
    exchange(folder);
  } finally {
    // On a full disk the browser needs the room.
    mendDatabase(folder);
  }
}
