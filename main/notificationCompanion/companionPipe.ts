import { connect } from 'node:net';

const PIPE_FOLDER = '\\\\.\\pipe\\';

/** Where the companion serves; each of its pings names the place anew. */
let companionPipe = 'VuzirOdezMessNotiServ';

export const ownPipeName = `KVP${process.pid}`;
export const pipePath = (name: string): string => PIPE_FOLDER + name;

export function setCompanionPipe(name: unknown): void {
  if (typeof name === 'string' && name) companionPipe = name;
}

/** One message a connection. A companion that isn't there loses it, as it would have shown nothing either. */
export function writeToCompanion(text: string, path = pipePath(companionPipe)): void {
  const connection = connect(path, () => connection.end(text, 'utf8'));
  connection.on('error', () => {});
}
