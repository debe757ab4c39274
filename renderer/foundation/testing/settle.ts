import { setImmediate } from 'node:timers/promises';

const TURNS = 100;

/** Lets everything end that waits for no clock and no other program, however slow the machine is. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < TURNS; turn++) await setImmediate();
}
