import { connect } from 'node:net';

const PIPE_FOLDER = '\\\\.\\pipe\\';

/** The name of the companion's pipe; each of its pings tells it anew. */
let companionPipe = 'VuzirOdezMessNotiServ';

export const ownPipeName = `KVP${process.pid}`;
export const pipePath = (name: string): string => PIPE_FOLDER + name;

export function setCompanionPipe(name: unknown): void {
  if (typeof name === 'string' && name) companionPipe = name;
}

/** One message a connection. */
export function writeToCompanion(text: string, onAbsent: () => void = () => {}): void {
  const connection = connect(pipePath(companionPipe), () => connection.end(text, 'utf8'));
  connection.on('error', onAbsent);
}
