import { ipcRenderer } from 'electron';

/** Electron adds this text before the handler's error message. Pages show and compare only the message itself. */
const shellWords = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

/**
 * Throws at once when the values can't be sent. If the host's handler fails, the promise rejects with the handler's own
 * message.
 */
export function invokeHost<Result>(channel: string, ...values: unknown[]): Promise<Result> {
  return ipcRenderer.invoke(channel, ...values).catch((error: unknown) => {
    throw new Error((error instanceof Error ? error.message : String(error)).replace(shellWords, ''));
  });
}
