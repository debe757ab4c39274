import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ByteReader } from './ByteReader';
import { readTable } from './readTable';
import { readRecords } from './recordLog';

/** What stands in the record that a database keeps of itself, by the number before it. */
export const members = {
  order: 1,
  log: 2,
  nextFile: 3,
  lastChange: 4,
  pointer: 5,
  removedTable: 6,
  table: 7,
  earlierLog: 9,
} as const;

interface State {
  /** The rule by which the database's keys are in order. */
  order: Buffer;
  /** Logs from this number on hold what is in no table yet. */
  log: number;
  earlierLog: number;
  tables: Set<number>;
}

function readState(record: Buffer): State {
  const state: State = { order: Buffer.alloc(0), log: 0, earlierLog: 0, tables: new Set() };
  for (const change of readRecords(record)) {
    const reader = new ByteReader(change);
    while (!reader.isAtEnd) {
      const member = reader.number();
      if (member === members.order) state.order = reader.text();
      else if (member === members.log) state.log = reader.number();
      else if (member === members.earlierLog) state.earlierLog = reader.number();
      else if (member === members.nextFile || member === members.lastChange) reader.number();
      else if (member === members.pointer) {
        reader.number();
        reader.text();
      } else if (member === members.removedTable) {
        reader.number();
        state.tables.delete(reader.number());
      } else if (member === members.table) {
        reader.number();
        state.tables.add(reader.number());
        reader.number();
        reader.text();
        reader.text();
      } else throw new Error(`The database's record has an unknown member (${member}).`);
    }
  }
  // Without these numbers the database would seem empty, and an empty one would be written in its place.
  if (state.order.length === 0 || state.log === 0) throw new Error('The database’s own record is not whole.');
  return state;
}

interface LiveRecord {
  key: Buffer;
  value: Buffer;
}

export interface Database {
  order: Buffer;
  /** What a reader finds in the database; neither what was deleted nor what has changed since. */
  records: LiveRecord[];
  /** The number of the newest change. */
  lastChange: bigint;
}

/** How a change begins that is no deletion. */
export const VALUE = 1;

const currentRecord = (folder: string) => readFileSync(join(folder, 'CURRENT'), 'utf8').trim();

/** Reads a database that nobody has open. Whatever is not as expected is an error. */
export function readDatabase(folder: string, record = currentRecord(folder)): Database {
  const read = (name: string) => readFileSync(join(folder, name));
  const state = readState(read(record));
  const latest = new Map<string, { change: bigint; value: Buffer | null }>();
  let lastChange = 0n;
  const take = (key: Buffer, change: bigint, value: Buffer | null) => {
    if (change > lastChange) lastChange = change;
    const name = key.toString('latin1');
    const known = latest.get(name);
    if (!known || known.change <= change) latest.set(name, { change, value });
  };
  const names = readdirSync(folder);

  for (const number of state.tables) {
    const name = names.find((each) => /\.(ldb|sst)$/.test(each) && Number.parseInt(each, 10) === number);
    if (!name) throw new Error(`Table ${number} is missing.`);
    for (const [key, value] of readTable(read(name))) {
      const mark = key.readBigUInt64LE(key.length - 8);
      take(key.subarray(0, -8), mark >> 8n, Number(mark & 0xffn) === VALUE ? value : null);
    }
  }

  const isLive = (number: number) => number >= state.log || (state.earlierLog > 0 && number === state.earlierLog);
  const logs = names.filter((name) => name.endsWith('.log') && isLive(Number.parseInt(name, 10))).sort();
  for (const name of logs) {
    for (const batch of readRecords(read(name))) {
      let change = batch.readBigUInt64LE();
      const reader = new ByteReader(batch.subarray(12));
      for (; !reader.isAtEnd; change += 1n) {
        const isValue = reader.byte() === VALUE;
        const key = reader.text();
        take(key, change, isValue ? reader.text() : null);
      }
    }
  }

  const records = [...latest].flatMap(([name, { value }]) =>
    value ? [{ key: Buffer.from(name, 'latin1'), value }] : [],
  );
  return { order: state.order, records, lastChange };
}
