import { createServer, type Server } from 'node:net';
import type { Duplex } from 'node:stream';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const SHORTEST_MESSAGE = 6;
const LONGEST_MESSAGE = 1_048_576;

/** Returns the position after the JSON object that begins at `start`. -1 while the object is incomplete. */
function endOfRecord(text: string, start: number): number {
  let depth = 0;
  let isQuoted = false;
  for (let place = start; place < text.length; place += 1) {
    const letter = text[place];
    if (isQuoted && letter === '\\') place += 1;
    else if (letter === '"') isQuoted = !isQuoted;
    else if (!isQuoted && letter === '{') depth += 1;
    else if (!isQuoted && letter === '}') depth -= 1;
    if (depth === 0) return place + 1;
  }
  return -1;
}

/** Splits the text into complete JSON objects and the beginning of the next one. */
function takeRecords(text: string): { records: string[]; rest: string } {
  const records: string[] = [];
  for (let start = text.indexOf('{'); start >= 0; start = text.indexOf('{', start)) {
    const end = endOfRecord(text, start);
    if (end < 0) return { records, rest: text.slice(start) };
    records.push(text.slice(start, end));
    start = end;
  }
  return { records, rest: '' };
}

/** Calls `onMessage` for each complete message. A long message arrives in pieces, which can even split a character. */
export function readMessages(connection: Duplex, onMessage: (text: string) => void): void {
  let gathered = '';
  connection.setEncoding('utf8');
  connection.on('data', (piece: string) => {
    const { records, rest } = takeRecords(gathered + piece);
    gathered = rest;
    for (const record of records) onMessage(record);
    if (gathered.length > LONGEST_MESSAGE) connection.destroy();
  });
  connection.on('end', () => {
    if (gathered.trim().length >= SHORTEST_MESSAGE) onMessage(gathered);
  });
  connection.on('error', (error) => hostLog.error(`[main startPipeServer1] : ${stackOf(error)}`));
}

/**
 * Returns a function that opens the pipe for messages from the notification companion, the program that shows toasts on
 * Windows. The function does nothing while the pipe is open.
 */
export function createPipeServer(onMessage: (text: string) => void) {
  let server: Server | null = null;
  return (path: string): void => {
    if (server?.listening) return;
    server = createServer((connection) => readMessages(connection, onMessage));
    server.on('error', (error) => hostLog.error(`[main startPipeServer2] : ${stackOf(error)}`));
    server.listen(path);
    server.unref();
  };
}
