import { createServer, type Server } from 'node:net';
import type { Duplex } from 'node:stream';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const SHORTEST_MESSAGE = 6;
const LONGEST_MESSAGE = 1_048_576;

function isWhole(text: string): boolean {
  try {
    return typeof JSON.parse(text) === 'object';
  } catch {
    return false;
  }
}

/** A long message arrives in pieces, and a character can be cut between two of them: gather until it reads as JSON. */
export function readMessages(connection: Duplex, onMessage: (text: string) => void): void {
  let gathered = '';
  connection.setEncoding('utf8');
  connection.on('data', (piece: string) => {
    // Whatever came before a whole message and is none must not spoil it.
    gathered = isWhole(piece) ? piece : gathered + piece;
    if (gathered.trim().length < SHORTEST_MESSAGE) return;
    if (isWhole(gathered)) {
      onMessage(gathered);
      gathered = '';
    } else if (gathered.length > LONGEST_MESSAGE) connection.destroy();
  });
  connection.on('end', () => {
    if (gathered.trim().length >= SHORTEST_MESSAGE) onMessage(gathered);
  });
  connection.on('error', (error) => hostLog.error(`[main startPipeServer1] : ${stackOf(error)}`));
}

/** Serves the pipe on which the companion reports. Asked again while it serves, it does nothing. */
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
