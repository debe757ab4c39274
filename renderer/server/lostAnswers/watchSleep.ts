/** A shorter nap is none. */
const ASLEEP_MS = 90_000;
const LOOK_MS = 10_000;
/** Before anybody has done anything with what stands before them. */
const SOON_MS = 1000;

/** Nobody expects any more what was to be sent before the machine went to sleep. */
export const overslept = () => new Error('the machine has slept');

export interface SleepWatch {
  hasSlept: () => boolean;
  end: () => void;
}

/**
 * Tells whether the machine has slept since: what was on its way then doesn't go out by itself, hours or weeks late. `onWake`
 * hears of each sleep.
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
