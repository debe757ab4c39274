import { setImmediate } from 'node:timers/promises';

const TURNS = 100;

/**
 * Waits until all promises have settled that need neither a timer nor another program. Counts turns of the event loop
 * instead of milliseconds, so that it also works on a slow computer.
 */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < TURNS; turn++) await setImmediate();
}
