/*
 * Implements the file, log, plist and machine ID functions that the page calls. File functions
 * send asynchronous requests through `requestHost`, while plist, log file and machine ID calls
 * block the page in `callHost`. Log lines are sent without waiting for an answer.
 */
import { ipcRenderer } from 'electron';
import type { BridgeApi } from '../common/bridgeApi';
import { bridgeServiceChannels } from '../common/bridgeServices';
import { callHost, hostFacts, requestHost } from './hostServices';
import { invokeHost } from './invokeHost';
import { safeCall } from './safeCall';

/**
 * Returns a function, so that the rejected promise is created only when it is needed. A promise
 * created in advance would be an unhandled rejection after every successful call.
 */
const failed = (name: string) => () => Promise.reject(new Error(`${name}: failed`));

export const fsNamespace: BridgeApi['fs'] = {
  readFile: (path, encoding) => requestHost('fs.readFile', failed('fs.readFile'), path, encoding),
  writeFile: (path, data) => requestHost('fs.writeFile', failed('fs.writeFile'), path, data),
  // The default `false` applies only when sending throws at once. If the host itself rejects the
  // request, the page receives that rejection.
  exists: (path) => requestHost('fs.exists', async () => false, path),
  readdir: (path) => requestHost('fs.readdir', async () => [], path),
  unlink: (path) => requestHost('fs.unlink', failed('fs.unlink'), path),
  mkdir: (path, options) => requestHost('fs.mkdir', failed('fs.mkdir'), path, options),
};

/** Converts a logged value to text, because not every value can be sent to the host. */
function textOf(part: unknown): string {
  if (typeof part === 'string') return part;
  if (part instanceof Error) return part.stack || part.message;
  try {
    // `JSON.stringify` returns undefined for undefined, functions and symbols, so these are
    // converted by `String` instead.
    return JSON.stringify(part) ?? String(part);
  } catch {
    // Reached for circular objects, for example, which become `[object Object]`.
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
  getLogFilePath: () => hostFacts.logFile,
  getFileSize: () => callHost('log.getFileSize', 0),
  emptyFile: () => callHost('log.emptyFile', undefined),
};

export const plistNamespace: BridgeApi['plist'] = {
  parse: (xml) => callHost('plist.parse', null, xml),
  build: (value) => callHost('plist.build', '', value),
};

let machineId: string | undefined;

export const machineIdNamespace: BridgeApi['machineId'] = {
  /**
   * Requests the computer's ID from the host only once. On Windows and macOS, the host runs a program to read it, and
   * the page is blocked meanwhile.
   */
  get() {
    // An empty answer isn't kept, so the next call asks the host again.
    machineId ||= callHost('machineId.get', '');
    return machineId;
  },
  async queryWindowsRegistry() {
    if (!hostFacts.env.isWindows) return null;
    return safeCall(
      'machineId.queryWindowsRegistry',
      () => invokeHost<string | null>('machineId:queryWindowsRegistry'),
      async () => null,
    );
  },
};
