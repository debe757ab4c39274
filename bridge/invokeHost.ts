import { ipcRenderer } from 'electron';

/**
 * Electron puts this text before an error message from the host. It is removed, because pages need only the message
 * itself.
 */
const shellWords = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

/**
 * Sends a request to the host. If it fails, rejects with the host's error message. Throws at once when the values can't
 * be sent.
 */
export function invokeHost<Result>(channel: string, ...values: unknown[]): Promise<Result> {
  return ipcRenderer.invoke(channel, ...values).catch((error: unknown) => {
    throw new Error((error instanceof Error ? error.message : String(error)).replace(shellWords, ''));
  });
}
