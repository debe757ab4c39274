/** Shorter interruptions don't count as sleep. */
const ASLEEP_MS = 90_000;
const LOOK_MS = 10_000;
/** Interval for callers with `onWake`. They must react before the user can do anything on the page. */
const SOON_MS = 1000;

/**
 * The error for changes that were due before the computer went to sleep. The user no longer expects them to be sent.
 */
export const overslept = () => new Error('the machine has slept');

export interface SleepWatch {
  hasSlept: () => boolean;
  end: () => void;
}

/**
 * Reports whether the computer has slept since this call. Unsent changes are then dropped, instead of being sent hours
 * or weeks late. `onWake` is called after each sleep.
 */
export function watchSleep(onWake?: () => void): SleepWatch {
  let lookedAt = Date.now();
  let isSleepSeen = false;
  const hasSlept = () => {
    const now = Date.now();
    const isAwakeAgain = now - lookedAt > ASLEEP_MS;
    lookedAt = now;
    isSleepSeen ||= isAwakeAgain;
    if (isAwakeAgain) onWake?.();
    return isSleepSeen;
  };
  const timer = setInterval(hasSlept, onWake ? SOON_MS : LOOK_MS);
  return { hasSlept, end: () => clearInterval(timer) };
}
