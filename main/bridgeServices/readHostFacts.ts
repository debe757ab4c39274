import os from 'node:os';
import { app } from 'electron';
import type { HostFacts } from '../../common/bridgeServices';
import { logBridgeFailure } from './logBridgeFailure';

/** A machine may lack one of them, as a user without a name; the page then has the others all the same. */
function factOr<Value>(name: string, read: () => Value, missing: Value): Value {
  try {
    return read() ?? missing;
  } catch (error) {
    logBridgeFailure(name, error);
    return missing;
  }
}

export function readHostFacts(): HostFacts {
  const { platform, env } = process;
  return {
    env: {
      platform,
      isMac: platform === 'darwin',
      isWindows: platform === 'win32',
      isLinux: platform === 'linux',
      buildEnv: env.ZEDER ?? '',
      system: {
        version: process.getSystemVersion?.() ?? os.release(),
        program: process.execPath,
        components: { ...process.versions },
      },
    },
    appVersion: factOr('app.getVersion', () => app.getVersion(), ''),
    homeFolder: factOr('app.getPath home', () => app.getPath('home'), ''),
    osType: os.type(),
    cpus: os.cpus().map(({ model, speed }) => ({ model: model ?? '', speed: speed ?? 0 })),
    totalMemory: os.totalmem(),
    machine: os.machine() || process.arch,
  };
}
