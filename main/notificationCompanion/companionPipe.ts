import { connect } from 'node:net';

const PIPE_FOLDER = '\\\\.\\pipe\\';

/**
 * Pipe name of the notification companion, the program that shows toasts on Windows. Each of its pings contains the
 * current name.
 */
let companionPipe = 'VuzirOdezMessNotiServ';

export const ownPipeName = `KVP${process.pid}`;
export const pipePath = (name: string): string => PIPE_FOLDER + name;

export function setCompanionPipe(name: unknown): void {
  if (typeof name === 'string' && name) companionPipe = name;
}

/** Sends a message to the notification companion. `onAbsent` is called when that program isn't running. */
export function writeToCompanion(text: string, onAbsent: () => void = () => {}): void {
  let isRunning = false;
  const connection = connect(pipePath(companionPipe), () => {
    isRunning = true;
    connection.end(text, 'utf8');
  });
  // If the connection breaks later, the program may have read the message. The caller would then show its toast twice.
  connection.on('error', () => {
    if (!isRunning) onAbsent();
  });
}
