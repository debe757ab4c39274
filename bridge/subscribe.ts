import { ipcRenderer } from 'electron';
import type { IpcHandler } from '../common/bridgeApi';
import { safeCall, safeLogError } from './safeCall';

/**
 * Calls the handler for each event, with the values that `pass` selects. If a handler throws, the error is logged and
 * the other listeners are still called.
 */
export function subscribe(
  name: string,
  channel: string,
  handler: IpcHandler,
  pass: 'all' | 'first' | 'none',
): () => void {
  const listener = (_event: unknown, ...values: unknown[]) => {
    try {
      if (pass === 'all') handler(...values);
      else if (pass === 'first') handler(values[0]);
      else handler();
    } catch (error) {
      safeLogError(name, error);
    }
  };
  const nothing = () => {};
  safeCall(`${name} subscribe`, () => void ipcRenderer.on(channel, listener), nothing);
  return () => safeCall(`${name} unsubscribe`, () => void ipcRenderer.removeListener(channel, listener), nothing);
}
