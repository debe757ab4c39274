// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeAll, expect, it } from 'vitest';
import { simulateSession } from './testing/simulateSession';

/**
 * Each seed is a random but repeatable sequence of actions. `SESSION_SEED=7 npx vitest run
 * renderer/conversation/history/sessions.test.ts` runs one seed, and prints its actions if it fails. `SESSIONS=1000`
 * runs that many seeds.
 */
const { SESSION_SEED, SESSIONS } = process.env;
const first = Number(SESSION_SEED ?? 1);
const count = Number(SESSIONS ?? (SESSION_SEED ? 1 : 60));

// The first push connection in a process behaves differently. So an extra session is played first, and its result is
// ignored.
beforeAll(() => simulateSession(0));

it('shows the same rooms and messages as the server after random actions', {
  timeout: 7_200_000,
}, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateSession(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  expect(bad.join('\n')).toBe('');
});
