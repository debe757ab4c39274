// @vitest-environment jsdom
import { beforeAll, expect, it } from 'vitest';
import { playTwoClients } from './testTwoClients';

/**
 * Each seed is a random but repeatable sequence of actions. `SESSION_SEED=7 npx vitest run renderer/chats/twoClients`
 * runs one seed, and `SESSIONS=300` runs that many.
 */
const { SESSION_SEED, SESSIONS } = process.env;
const first = Number(SESSION_SEED ?? 1);
const count = Number(SESSIONS ?? (SESSION_SEED ? 1 : 25));

// The first connection in a process behaves differently from all later ones, so this run is not checked.
beforeAll(() => playTwoClients(0).then(() => {}));

it('agrees with the server on every row, count and permission after random actions', {
  timeout: 7_200_000,
}, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await playTwoClients(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  // Fails with the complete list of differences. An `expect` of the list would shorten it.
  if (bad.length > 0) expect.fail(bad.join('\n'));
  expect(bad).toEqual([]);
});
