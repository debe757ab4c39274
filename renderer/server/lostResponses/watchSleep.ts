/** If the page hasn't run for this many milliseconds, the computer counts as having slept. */
const ASLEEP_MS = 90_000;
const LOOK_MS = 10_000;
/**
 * Milliseconds between two checks whether the computer has slept, for callers with `onWake`. Short, because `onWake`
 * must run before the user does anything on the page.
 */
const SOON_MS = 1000;

/**
 * The error for changes that were not sent before the computer went to sleep. The user no longer expects them to be
 * sent.
 */
export const sleepError = () => new Error('the machine has slept');

export interface SleepWatch {
  hasSlept: () => boolean;
  end: () => void;
}

/**
 * Watches whether the computer sleeps. After a sleep, callers drop their unsent changes instead of sending them hours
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
