/*
 * Sends the page's log lines to the host as one text per call, with the parts joined by spaces. A
 * failure to send is handled in `safeCall` and doesn't reach the page.
 */
import { ipcRenderer } from 'electron';
import type { BridgeApi } from '../common/bridgeApi';
import { bridgeServiceChannels } from '../common/bridgeServices';
import { safeCall } from './safeCall';

/** Not every value survives the way to the host; its text does. */
function textOf(part: unknown): string {
  if (typeof part === 'string') return part;
  if (part instanceof Error) return part.stack || part.message;
  try {
    // Undefined, functions and symbols have no JSON text, so `String` converts them.
    return JSON.stringify(part) ?? String(part);
  } catch {
    // A circular object, for example, becomes `[object Object]`.
    return String(part);
  }
}

function writeAt(level: 'info' | 'warn' | 'error' | 'debug') {
  return (...parts: unknown[]) =>
    safeCall(
      `log.${level}`,
      () => ipcRenderer.send(bridgeServiceChannels.log, level, parts.map(textOf).join(' ')),
      () => {},
    );
}

export const logNamespace: BridgeApi['log'] = {
  info: writeAt('info'),
  warn: writeAt('warn'),
  error: writeAt('error'),
  debug: writeAt('debug'),
};
