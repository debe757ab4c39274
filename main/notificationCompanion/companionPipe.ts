import { connect } from 'node:net';

const PIPE_FOLDER = '\\\\.\\pipe\\';

/**
 * Name of the pipe of the notification companion, the program that shows toasts on Windows. The name may change, so
 * each ping of the program contains the current one.
 */
let companionPipe = 'VuzirOdezMessNotiServ';

export const ownPipeName = `KVP${process.pid}`;
export const pipePath = (name: string): string => PIPE_FOLDER + name;

export function setCompanionPipe(name: unknown): void {
  if (typeof name === 'string' && name) companionPipe = name;
}

/** Sends a message to the notification companion. `onAbsent` is called when that program isn't running. */
export function writeToCompanion(text: string, onAbsent: () => void = () => {}): void {
  const connection = connect(pipePath(companionPipe), () => connection.end(text, 'utf8'));
  connection.on('error', onAbsent);
}
