/*
 * Gives the other modules two ways to send named requests to the host, and the facts that the host
 * passed at the start. The facts are read once from the process arguments, when this module loads.
 * `callHost` blocks until the host answers, and `requestHost` returns a promise. Both use the
 * caller's fallback when sending throws.
 */
import { ipcRenderer } from 'electron';
import { bridgeServiceChannels, HOST_FACTS_ARGUMENT, type HostFacts } from '../common/bridgeServices';
import { invokeHost } from './invokeHost';
import { safeCall } from './safeCall';

const unknownFacts: HostFacts = {
  env: { platform: '', isMac: false, isWindows: false, isLinux: false, nodeEnv: 'production', buildEnv: '' },
  appVersion: '',
  appName: '',
  appPaths: { home: '', userData: '', temp: '', downloads: '', desktop: '', documents: '', logs: '' },
  logFile: '',
  osType: '',
  cpus: [],
  totalMemory: 0,
  machine: '',
  username: '',
};

function readFacts(): HostFacts {
  const given = process.argv.find((value) => value.startsWith(HOST_FACTS_ARGUMENT));
  // A missing argument gives the unknown facts without a log line. Malformed text throws here, and
  // `safeCall` then logs the error and returns the same facts.
  return given ? JSON.parse(decodeURIComponent(given.slice(HOST_FACTS_ARGUMENT.length))) : unknownFacts;
}

export const hostFacts: HostFacts = safeCall('facts', readFacts, () => unknownFacts);

/**
 * Sends a synchronous request to the host. Returns `fallback` when the request fails. Errors in the host are logged
 * there.
 */
export function callHost<Result>(name: string, fallback: Result, ...values: unknown[]): Result {
  return safeCall(
    name,
    () => {
      // The result is wrapped in an object, so that a result such as null or false differs from a
      // missing response.
      const response = ipcRenderer.sendSync(bridgeServiceChannels.call, name, ...values) as { value: Result } | null;
      return response ? response.value : fallback;
    },
    () => fallback,
  );
}

export function requestHost<Result>(
  name: string,
  fallback: () => Promise<Result>,
  ...values: unknown[]
): Promise<Result> {
  return safeCall(name, () => invokeHost<Result>(bridgeServiceChannels.request, name, ...values), fallback);
}
