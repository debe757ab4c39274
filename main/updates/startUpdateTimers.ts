/*
 * Decides when the updater acts without being asked: by timers, when the computer wakes or is
 * unlocked, and when the update state changes. Checks go through `requestCheck` or `recheckFeed`,
 * and restarts through `tryUnattendedRestart`, which itself tests whether the user is away. Lock
 * and sleep events feed those tests.
 */
import { powerMonitor } from 'electron';
import { recheckFeed } from './recheckFeed';
import { requestCheck } from './requestCheck';
import { noteScreenLocked, noteScreenUnlocked, recordSleep, tryUnattendedRestart } from './tryUnattendedRestart';
import { getUpdateState, subscribeUpdateState } from './updateState';

const FIRST_CHECK_MS = 30_000;
const CHECK_EVERY_MS = 14_400_000;
const TICK_MS = 300_000;

function checkIfStale(): void {
  const { lastCheckedAt } = getUpdateState();
  // The limit is four hours: after a check at 09:00, waking at 12:59 does nothing, and waking at
  // 13:00 checks.
  if (lastCheckedAt === null || Date.now() - lastCheckedAt >= CHECK_EVERY_MS) void requestCheck();
}

/**
 * Runs every five minutes. Looks for a newer version if an update is waiting or required. If the user is away, installs
 * an update that is ready.
 */
async function tick(): Promise<void> {
  const { phase, policy, requiredVersion } = getUpdateState();
  const isSettled = ['ready', 'needs-password', 'available'].includes(phase);
  if (isSettled || (requiredVersion && (policy === 'managed' || phase === 'downloading'))) await recheckFeed();
  else if (requiredVersion) await requestCheck();
  // Must come after the awaited reading. If that has begun a newer download, the phase is no
  // longer `ready`, and the app doesn't restart for the older version.
  tryUnattendedRestart();
}

export function startUpdateTimers(): void {
  setTimeout(requestCheck, FIRST_CHECK_MS);
  setInterval(requestCheck, CHECK_EVERY_MS);
  setInterval(tick, TICK_MS);
  powerMonitor.on('resume', checkIfStale);
  powerMonitor.on('unlock-screen', checkIfStale);
  powerMonitor.on('lock-screen', noteScreenLocked);
  powerMonitor.on('unlock-screen', noteScreenUnlocked);
  powerMonitor.on('suspend', () => recordSleep(true));
  powerMonitor.on('resume', () => recordSleep(false));
  subscribeUpdateState((state, previous) => {
    // Only the change counts: an update that stays `ready` through later state changes doesn't
    // trigger another attempt.
    const isNews =
      (state.phase === 'ready' && previous.phase !== 'ready') || (state.requiredVersion && !previous.requiredVersion);
    // Runs after the code that changed the state has finished, because the attempt can change the
    // state again.
    if (isNews) setImmediate(tryUnattendedRestart);
  });
}
