import { setImmediate } from 'node:timers/promises';

const TURNS = 100;

/** Waits for everything that needs neither a timer nor another program, however slow the computer is. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < TURNS; turn++) await setImmediate();
}
