/*
 * Starts the updater once per run of the app; later calls return at once. The page handlers come
 * first, and the policy then decides how much else is started.
 */
import { hostLog } from '../hostLog';
import { findBundleOwnership } from './bundleOwnership';
import { removeEarlierInstallers } from './downloadInstaller';
import { installUpdateHandlers } from './installUpdateHandlers';
import { requestCheck } from './requestCheck';
import { startUpdateTimers } from './startUpdateTimers';
import { wireUpdateFramework } from './updateFramework';
import { setDeferredCheck } from './updateHold';
import { updaterHost } from './updaterHost';
import { getUpdateState } from './updateState';

let isStarted = false;

export function startUpdater(): void {
  if (isStarted) return;
  isStarted = true;
  installUpdateHandlers();
  void removeEarlierInstallers();
  const { currentVersion, channel, policy } = getUpdateState();
  hostLog.info(`[autoUpdater] ${currentVersion} · channel ${channel ?? 'none'} · updates ${policy}`);
  // With updates off, pages can still ask for the state and changelog, but no timer runs.
  if (policy === 'off') return;
  // Set before the timers start, so that a check postponed by a call has something to run
  // afterwards.
  setDeferredCheck(requestCheck);
  if (policy === 'auto' && updaterHost.platform === 'darwin') {
    updaterHost.bundleOwnership ??= findBundleOwnership();
    wireUpdateFramework();
  }
  startUpdateTimers();
}
