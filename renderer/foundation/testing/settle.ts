import { setImmediate } from 'node:timers/promises';

const TURNS = 100;

/**
 * Waits for all promises except those that need a timer or another program. Counts turns of the event loop instead of
 * milliseconds, so that it also works on a slow computer.
 */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < TURNS; turn++) await setImmediate();
}
