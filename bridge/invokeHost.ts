import { ipcRenderer } from 'electron';

/** The shell puts words of its own before a handler's message; pages show and compare the message alone. */
const shellWords = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

/** Fails at once when the message can't be sent, and later with the handler's own message. */
export function invokeHost<Answer>(channel: string, ...values: unknown[]): Promise<Answer> {
  return ipcRenderer.invoke(channel, ...values).catch((error: unknown) => {
    throw new Error((error instanceof Error ? error.message : String(error)).replace(shellWords, ''));
  });
}
