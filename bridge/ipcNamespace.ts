/*
 * Lets the page exchange messages with the host over the channels in `ALLOWED_CHANNELS`. Each
 * function checks the channel first, and those that take a handler check that too. A refusal is
 * logged and never throws to the page for a channel name that is a string.
 */
import { ipcRenderer } from 'electron';
import type { BridgeApi } from '../common/bridgeApi';
import { ALLOWED_CHANNELS } from '../common/ipcChannels';
import { invokeHost } from './invokeHost';
import { safeCall, safeLogError } from './safeCall';
import { subscribe } from './subscribe';

/**
 * The element type is unknown, because the page can pass a value of any type. The match is exact:
 * another letter case or a missing letter is refused.
 */
const allowed: ReadonlySet<unknown> = new Set(ALLOWED_CHANNELS);
const nothing = () => {};

function isAllowed(name: string, channel: unknown): boolean {
  if (allowed.has(channel)) return true;
  safeLogError(name, `refused channel: ${channel}`);
  return false;
}

function isFunction(name: string, handler: unknown): boolean {
  if (typeof handler === 'function') return true;
  safeLogError(name, 'refused non-function handler');
  return false;
}

export const ipcNamespace: BridgeApi['ipc'] = Object.freeze({
  send(channel, ...values) {
    if (isAllowed('ipc.send', channel)) safeCall('ipc.send', () => ipcRenderer.send(channel, ...values), nothing);
  },
  on(channel, handler) {
    // The page still gets a function, so it can end a refused subscription like any other.
    if (!isAllowed('ipc.on', channel) || !isFunction('ipc.on', handler)) return nothing;
    return subscribe(`ipc.on (${channel})`, channel, handler, 'all');
  },
  invoke(channel, ...values) {
    if (!isAllowed('ipc.invoke', channel)) {
      // Rejects instead of throwing, so that callers handle a refused channel in the same way as a
      // failed request.
      return Promise.reject(new Error(`ipc.invoke: channel not allowed: ${channel}`));
    }
    return safeCall(
      'ipc.invoke',
      () => invokeHost<unknown>(channel, ...values),
      () => Promise.reject(new Error(`ipc.invoke: failed: ${channel}`)),
    );
  },
  removeListener(channel, handler) {
    if (!isAllowed('ipc.removeListener', channel) || !isFunction('ipc.removeListener', handler)) return;
    safeCall('ipc.removeListener', () => void ipcRenderer.removeListener(channel, handler), nothing);
  },
} satisfies BridgeApi['ipc']);
