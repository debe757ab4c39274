// @vitest-environment jsdom
import { beforeAll, expect, it } from 'vitest';
import { simulateTwoClients } from './testTwoClients';

/**
 * Each seed stands for a random but repeatable sequence of actions. `TWO_CLIENTS_SEED=7 npx vitest run
 * renderer/chats/twoClients` runs only seed 7. With `TWO_CLIENTS_RUNS=300`, the first 300 seeds are run.
 */
const { TWO_CLIENTS_SEED, TWO_CLIENTS_RUNS } = process.env;
const first = Number(TWO_CLIENTS_SEED ?? 1);
const count = Number(TWO_CLIENTS_RUNS ?? (TWO_CLIENTS_SEED ? 1 : 25));

// A trial run, whose faults are ignored: the first connection of the process behaves differently from all later ones.
beforeAll(() => simulateTwoClients(0).then(() => {}));

it('after random actions, two clients show the same rows, counts and permissions as the server', {
  timeout: 7_200_000,
}, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateTwoClients(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  // Fails with the complete list of differences, which the message of `toEqual` would shorten.
  if (bad.length > 0) expect.fail(bad.join('\n'));
  expect(bad).toEqual([]);
});
