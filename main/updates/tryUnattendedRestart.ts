import { HOUR_MS, MINUTE_MS } from '../../common/durations';
import { isDownloading } from '../downloads/startDownload';
import { hostLog } from '../hostLog';
import { hasUnsavedWork, isDriveBusy } from '../startup/hostFeatures';
import { restart, restartToUpdate, setRestartCancelledListener } from './restartToUpdate';
import { isUpdateSimulated } from './simulateUpdate';
import { isPageBusy, isUpdateHeld } from './updateHold';
import { systemIdleMs, updaterHost } from './updaterHost';
import { getUpdateState } from './updateState';

const AFTER_RESUME_MS = 2 * MINUTE_MS;
/**
 * Milliseconds after a screen lock until the app tries to install a required update. Slightly more than the minute for
 * which the screen must be locked.
 */
const LOCK_TIMER_MS = 61_000;

let lockedAt: number | null = null;
let lockTimer: NodeJS.Timeout | undefined;
let isAsleep = false;
let resumedAt = 0;
let cancelledAt: number | null = null;
let isUnattended = false;

export function noteScreenLocked(): void {
  lockedAt = Date.now();
  clearTimeout(lockTimer);
  lockTimer = setTimeout(tryUnattendedRestart, LOCK_TIMER_MS);
}

export function noteScreenUnlocked(): void {
  lockedAt = null;
  clearTimeout(lockTimer);
}

export function recordSleep(sleeps: boolean): void {
  isAsleep = sleeps;
  if (!sleeps) resumedAt = Date.now();
}

setRestartCancelledListener(() => {
  if (!isUnattended) return;
  isUnattended = false;
  cancelledAt = Date.now();
  updaterHost.unattendedRestartCancelled();
});

function canRestartUnattended(): boolean {
  const { policy, phase } = getUpdateState();
  const isReady = policy === 'auto' && phase === 'ready' && !restart.isUnderWay;
  // The app must not restart by itself during a call or a transfer, or while an editor has unsaved work.
  const isBusy = isUpdateHeld() || isPageBusy() || isDriveBusy() || isDownloading() || hasUnsavedWork();
  return isReady && !isBusy && !isAsleep && Date.now() - resumedAt >= AFTER_RESUME_MS;
}

function isNobodyThere(idleMs: number): boolean {
  const isRequired = getUpdateState().requiredVersion !== null;
  const lockedMs = lockedAt === null ? 0 : Date.now() - lockedAt;
  return isRequired ? lockedMs >= MINUTE_MS || idleMs >= 5 * MINUTE_MS : lockedMs >= HOUR_MS || idleMs >= HOUR_MS;
}

/**
 * Restarts the app to install an update that is ready, but only while the user is away and nothing would be
 * interrupted.
 */
export function tryUnattendedRestart(): void {
  if (!canRestartUnattended()) return;
  const idleMs = systemIdleMs();
  // If a restart was cancelled, the next attempt waits until the user has come back and left again.
  if (cancelledAt !== null && Date.now() - idleMs <= cancelledAt) return;
  cancelledAt = null;
  if (!isNobodyThere(idleMs)) return;
  const { availableVersion, requiredVersion } = getUpdateState();
  const needed = requiredVersion ? ' (required)' : '';
  hostLog.info(`[autoUpdater] nobody is at this computer — restarting to install ${availableVersion ?? ''}${needed}`);
  if (isUpdateSimulated()) {
    cancelledAt = Date.now();
    return;
  }
  void restartToUpdate(beginUnattended);
}

/**
 * Called after the check of the installer, which takes some seconds. Returns false when the user has come back in the
 * meantime, or when the app can't restart now.
 */
function beginUnattended(): boolean {
  if (!canRestartUnattended() || !isNobodyThere(systemIdleMs())) return false;
  isUnattended = true;
  try {
    updaterHost.beforeUnattendedRestart();
  } catch (error) {
    hostLog.warn('[autoUpdater] could not note how the window was left', error);
  }
  return true;
}
