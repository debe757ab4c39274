/*
 * Gathers details of the computer and the app into one plain object, which `mainBridge` turns into
 * JSON for the page's command line. Details read through `factOr` can fail one by one: the failure
 * is logged and an empty text stands in. The others are read directly, so an error there reaches
 * the caller and no facts are returned.
 */
import os from 'node:os';
import { app } from 'electron';
import { ALLOWED_APP_PATH_NAMES, type AppPathName } from '../../common/bridgeApi';
import type { HostFacts } from '../../common/bridgeServices';
import { hostLog } from '../hostLog';
import { logBridgeFailure } from './logBridgeFailure';

/**
 * Returns `missing` when a detail about the computer can't be read, so that the page still receives the other details.
 * For example, a user account may have no name.
 */
function factOr<Value>(name: string, read: () => Value, missing: Value): Value {
  try {
    // Only null and undefined are replaced, so an empty text that was read stays as it is.
    return read() ?? missing;
  } catch (error) {
    logBridgeFailure(name, error);
    return missing;
  }
}

export function readHostFacts(): HostFacts {
  const { platform, env } = process;
  // A path that can't be read keeps its name in the list, with '' beside it.
  const paths = ALLOWED_APP_PATH_NAMES.map((name) => [
    name,
    factOr(`app.getPath ${name}`, () => app.getPath(name), ''),
  ]);
  return {
    env: {
      platform,
      isMac: platform === 'darwin',
      isWindows: platform === 'win32',
      isLinux: platform === 'linux',
      nodeEnv: env.NODE_ENV || 'production',
      buildEnv: env.ZEDER ?? '',
      system: {
        version: process.getSystemVersion?.() ?? os.release(),
        program: process.execPath,
        components: { ...process.versions },
      },
    },
    appVersion: factOr('app.getVersion', () => app.getVersion(), ''),
    appName: factOr('app.getName', () => app.getName(), ''),
    appPaths: Object.fromEntries(paths) as Record<AppPathName, string>,
    logFile: factOr('log.getLogFilePath', hostLog.filePath, ''),
    osType: os.type(),
    cpus: os.cpus().map(({ model, speed }) => ({ model: model ?? '', speed: speed ?? 0 })),
    totalMemory: os.totalmem(),
    machine: os.machine() || process.arch,
    username: factOr('os.userInfo', () => os.userInfo().username, ''),
  };
}
