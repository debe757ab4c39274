/** A nap as short as the longest outage that a message outlasts is none. */
const ASLEEP_MS = 90_000;
const LOOK_MS = 10_000;

/** Nobody expects any more what was to be sent before the machine went to sleep. */
export const overslept = () => new Error('the machine has slept');

export interface SleepWatch {
  hasSlept: () => boolean;
  end: () => void;
}

/** Tells whether the machine has slept since: what was on its way then doesn't go out by itself, hours or weeks late. */
export function watchSleep(): SleepWatch {
  let lookedAt = Date.now();
  let isSleepSeen = false;
  const hasSlept = () => {
    const now = Date.now();
    isSleepSeen ||= now - lookedAt > ASLEEP_MS;
    lookedAt = now;
    return isSleepSeen;
  };
  const timer = setInterval(hasSlept, LOOK_MS);
  return { hasSlept, end: () => clearInterval(timer) };
}
