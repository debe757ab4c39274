import { app, autoUpdater } from 'electron';
import { hostLog } from '../hostLog';
import { installerPath } from './downloadInstaller';
import { isUpdateSimulated } from './simulateUpdate';
import { holdUpdateIfNeeded } from './updateHold';
import { updaterHost } from './updaterHost';
import { failUpdate, getUpdateState, setUpdateState } from './updateState';
import { verifyInstaller } from './verifyInstaller';

const WATCHDOG_MS = 15_000;

/** Says whether and how the app is about to restart. `isUnderWay` is true when it restarts to install an update. */
export const restart = {
  isUnderWay: false,
  /** Path of the installer that starts after the app has ended. Only on Windows. */
  installer: null as string | null,
  /**
   * True when the app restarts without installing an update. An update that is ready is then installed at a later quit.
   */
  isPlain: false,
};

let watchdog: NodeJS.Timeout | undefined;
let onCancelled: () => void = () => {};

export function setRestartCancelledListener(listener: () => void): void {
  onCancelled = listener;
}

export function markPlainRelaunch(on: boolean): void {
  restart.isPlain = on;
}

export const stopWatchdog = (): void => clearTimeout(watchdog);

/**
 * Called when a restart for an update can't go on, for example because a window didn't close or the user has cancelled
 * the quit. The update stays ready, unless its installation has failed.
 */
export function cancelRestart(): void {
  stopWatchdog();
  Object.assign(restart, { isUnderWay: false, installer: null });
  setUpdateState({ isRestarting: false });
  updaterHost.setIsQuitting(false);
  onCancelled();
}

/**
 * On macOS, `autoUpdater.quitAndInstall` closes the windows before any `before-quit` listener runs. This function emits
 * `before-quit` first, so that a listener can still prevent the quit.
 */
function quitAndInstall(): void {
  let defaultPrevented = false;
  const event = {
    get defaultPrevented() {
      return defaultPrevented;
    },
    preventDefault() {
      defaultPrevented = true;
    },
  };
  app.emit('before-quit', event);
  if (!defaultPrevented) autoUpdater.quitAndInstall();
}

function canBeginRestart(): boolean {
  if (getUpdateState().phase !== 'ready' || restart.isUnderWay) return false;
  if (!holdUpdateIfNeeded()) return true;
  hostLog.info('[autoUpdater] restart refused — a call or recording is in progress');
  return false;
}

function begin(installer: string | null): boolean {
  hostLog.info(`[autoUpdater] restarting to install ${getUpdateState().availableVersion ?? ''}`);
  Object.assign(restart, { isUnderWay: true, installer });
  updaterHost.setIsQuitting(true);
  watchdog = setTimeout(() => {
    if (!restart.isUnderWay) return;
    hostLog.warn('[autoUpdater] the restart was cancelled (a window would not close) — back to ready');
    cancelRestart();
  }, WATCHDOG_MS);
  try {
    if (installer) app.quit();
    else quitAndInstall();
    return true;
  } catch (error) {
    hostLog.error('[autoUpdater] restart to update failed', error);
    cancelRestart();
    failUpdate('install');
    return false;
  }
}

async function checkAndBegin(): Promise<boolean> {
  if (!canBeginRestart()) return false;
  if (isUpdateSimulated()) {
    hostLog.info('[autoUpdater] restart to update (simulated — nothing to install)');
    return true;
  }
  setUpdateState({ isRestarting: true });
  if (updaterHost.platform !== 'win32') return isWanted() && begin(null);
  const path = installerPath();
  if (!path) return false;
  const isTrusted = await verifyInstaller(path);
  // While the installer was checked, a call may have begun, or a newer installer may have been downloaded. So both are
  // checked again.
  if (!canBeginRestart() || installerPath() !== path) return false;
  if (isTrusted === false) failUpdate('install');
  return isTrusted === true && isWanted() && begin(path);
}

let isWanted = () => true;
let beginning: Promise<boolean> | null = null;

/**
 * Restarts the app to install an update. Returns false when this isn't possible now. On Windows, the installer is
 * checked first, which takes seconds. The restart begins only if `isStillWanted` returns true.
 */
export function restartToUpdate(isStillWanted = () => true): Promise<boolean> {
  isWanted = isStillWanted;
  beginning ??= checkAndBegin().finally(() => {
    beginning = null;
    if (!restart.isUnderWay) setUpdateState({ isRestarting: false });
  });
  return beginning;
}
