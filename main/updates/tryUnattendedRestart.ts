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
/** Milliseconds. Slightly more than the minute after which a locked screen means that the user is away. */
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

export function noteSleep(sleeps: boolean): void {
  isAsleep = sleeps;
  if (!sleeps) resumedAt = Date.now();
}

setRestartCancelledListener(() => {
  if (!isUnattended) return;
  isUnattended = false;
  cancelledAt = Date.now();
  updaterHost.unattendedRestartCancelled();
});

function mayRestart(): boolean {
  const { policy, phase } = getUpdateState();
  const isReady = policy === 'auto' && phase === 'ready' && !restart.isUnderWay;
  // A drive transfer would ask the user, who isn't there to answer, and editors would close without asking.
  const isBusy = isUpdateHeld() || isPageBusy() || isDriveBusy() || isDownloading() || hasUnsavedWork();
  return isReady && !isBusy && !isAsleep && Date.now() - resumedAt >= AFTER_RESUME_MS;
}

function isNobodyThere(idleMs: number): boolean {
  const isRequired = getUpdateState().requiredVersion !== null;
  const lockedMs = lockedAt === null ? 0 : Date.now() - lockedAt;
  return isRequired ? lockedMs >= MINUTE_MS || idleMs >= 5 * MINUTE_MS : lockedMs >= HOUR_MS || idleMs >= HOUR_MS;
}

/** Installs an update that is ready while the user is away. The main window stays hidden or minimised if it was. */
export function tryUnattendedRestart(): void {
  if (!mayRestart()) return;
  const idleMs = systemIdleMs();
  // After a cancelled restart, the user must have come back and left again before the next attempt.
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

/** Checks everything again, because the user may have come back while the installer was checked. */
function beginUnattended(): boolean {
  if (!mayRestart() || !isNobodyThere(systemIdleMs())) return false;
  isUnattended = true;
  try {
    updaterHost.beforeUnattendedRestart();
  } catch (error) {
    hostLog.warn('[autoUpdater] could not note how the window was left', error);
  }
  return true;
}
