import { connect } from 'node:net';

const PIPE_FOLDER = '\\\\.\\pipe\\';

/** Name of the companion's pipe. Each of its pings contains the current name. */
let companionPipe = 'VuzirOdezMessNotiServ';

export const ownPipeName = `KVP${process.pid}`;
export const pipePath = (name: string): string => PIPE_FOLDER + name;

export function setCompanionPipe(name: unknown): void {
  if (typeof name === 'string' && name) companionPipe = name;
}

/** Opens a connection for this message only. `onAbsent` is called when the companion isn't running. */
export function writeToCompanion(text: string, onAbsent: () => void = () => {}): void {
  const connection = connect(pipePath(companionPipe), () => connection.end(text, 'utf8'));
  connection.on('error', onAbsent);
}
