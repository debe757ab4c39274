/*
 * Translates the events of Electron's updater into the app's update state and progress display.
 * `wireUpdateFramework` must succeed before `startFrameworkDownload` can work, and `isSetUp`
 * records that. The download function only starts the work; its result arrives later through the
 * listeners.
 */
import { autoUpdater } from 'electron';
import { messageOf } from '../../common/messageOf';
import { parseSemver } from '../../common/semver';
import { hostLog } from '../hostLog';
import { cancelRestart, restart } from './restartToUpdate';
import { feedAddress } from './updateFeed';
import { INDETERMINATE_PROGRESS, NO_PROGRESS, showProgress, updaterHost } from './updaterHost';
import { failUpdate, getUpdateState, setUpdateState } from './updateState';

/**
 * Stays false without a channel or when `setFeedURL` throws. A download then fails at once, and
 * `needsOwnership` returns false.
 */
let isSetUp = false;

/** Sets up Electron's own updater, which reads the update feed itself, and downloads and installs updates on macOS. */
export function wireUpdateFramework(): void {
  const { channel } = getUpdateState();
  if (!channel) return;
  try {
    autoUpdater.setFeedURL({ url: feedAddress(channel), serverType: 'json' });
  } catch (error) {
    hostLog.error("[autoUpdater] Squirrel can't update this app", error);
    return;
  }
  isSetUp = true;
  autoUpdater.on('update-not-available', () => {
    hostLog.info('[autoUpdater] Squirrel: no update available');
    showProgress(NO_PROGRESS);
    // Only a running download falls back to `up-to-date`; in another phase the event leaves the
    // state alone.
    if (getUpdateState().phase === 'downloading') {
      setUpdateState({ phase: 'up-to-date', availableVersion: null, progress: null });
    }
  });
  autoUpdater.on('update-downloaded', (_event, _notes, name) => {
    hostLog.info(`[autoUpdater] Squirrel: downloaded ${name}`);
    showProgress(NO_PROGRESS);
    // The version is cut out of the release name: 'App 2.3.1' gives 2.3.1. If there is none, the
    // `availableVersion` set at the start of the download remains.
    const version = /\d+\.\d+\.\d+/.exec(name ?? '')?.[0];
    setUpdateState({
      phase: 'ready',
      progress: null,
      error: null,
      ...(parseSemver(version) && { availableVersion: version }),
    });
  });
  autoUpdater.on('error', (error) => {
    hostLog.error(`[autoUpdater] Squirrel error: ${messageOf(error)}`);
    // An error during a restart belongs to the installation. `cancelRestart` first clears the
    // restart flags and stops the watchdog, then the failure is recorded.
    if (restart.isUnderWay) {
      cancelRestart();
      // Errors in other phases are only logged, so an update that is `ready` isn't lost.
      failUpdate('install');
    } else if (['downloading', 'checking'].includes(getUpdateState().phase)) failUpdate('download');
  });
}

export function startFrameworkDownload(): void {
  if (!isSetUp) {
    hostLog.warn('[autoUpdater] Squirrel is not set up — nothing can be downloaded');
    failUpdate('download');
    return;
  }
  showProgress(INDETERMINATE_PROGRESS);
  try {
    // In Electron, this call also downloads the update it finds, so no separate download step
    // follows.
    autoUpdater.checkForUpdates();
  } catch (error) {
    hostLog.error('[autoUpdater] Squirrel checkForUpdates threw', error);
    failUpdate('download');
  }
}

/** True when this user doesn't own the app, and must become its owner before it can be updated. */
export const needsOwnership = (): boolean => isSetUp && updaterHost.bundleOwnership?.needsRepair() === true;
