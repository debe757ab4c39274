import { app, autoUpdater } from 'electron';
import { hostLog } from '../hostLog';
import { installerPath } from './downloadInstaller';
import { isUpdateSimulated } from './simulateUpdate';
import { holdsNow } from './updateHold';
import { updaterHost } from './updaterHost';
import { failUpdate, getUpdateState } from './updateState';
import { verifyInstaller } from './verifyInstaller';

const WATCHDOG_MS = 15_000;

/** How the application is about to end, as far as the update cares. */
export const restart = {
  isUnderWay: false,
  /** The installer starts by itself once the application has ended. */
  isInstallerNext: false,
  /** The person only wants the application anew: an update would keep them waiting. */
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

/** A window would not close, or the installer could not be started: the update stays ready. */
export function cancelRestart(): void {
  stopWatchdog();
  restart.isUnderWay = false;
  updaterHost.setIsQuitting(false);
  onCancelled();
}

function quitIntoInstaller(path: string): void {
  if (!verifyInstaller(path)) throw new Error('The installer can not be trusted.');
  // The installer stays registered when the quit is cancelled: registered again, it would start twice.
  if (!restart.isInstallerNext) app.relaunch({ execPath: path, args: [] });
  restart.isInstallerNext = true;
  app.quit();
}

/** On macOS the windows close before anybody hears of the quit: whoever would hold it up is asked first. */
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

/** Ends the application and starts it again in the new version. False when that can't be now. */
export function restartToUpdate(): boolean {
  const { phase, availableVersion } = getUpdateState();
  if (phase !== 'ready' || restart.isUnderWay) return false;
  if (holdsNow()) {
    hostLog.info('[autoUpdater] restart refused — a call or recording is in progress');
    return false;
  }
  if (isUpdateSimulated()) {
    hostLog.info('[autoUpdater] restart to update (simulated — nothing to install)');
    return true;
  }
  const path = installerPath();
  const isWindows = updaterHost.platform === 'win32';
  if (isWindows && !path) return false;
  hostLog.info(`[autoUpdater] restarting to install ${availableVersion ?? ''}`);
  restart.isUnderWay = true;
  updaterHost.setIsQuitting(true);
  watchdog = setTimeout(() => {
    if (!restart.isUnderWay) return;
    hostLog.warn('[autoUpdater] the restart was cancelled (a window would not close) — back to ready');
    cancelRestart();
  }, WATCHDOG_MS);
  try {
    if (isWindows && path) quitIntoInstaller(path);
    else quitAndInstall();
    return true;
  } catch (error) {
    hostLog.error('[autoUpdater] restart to update failed', error);
    cancelRestart();
    failUpdate('install');
    return false;
  }
}
