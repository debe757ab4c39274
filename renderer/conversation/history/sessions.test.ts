// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeAll, expect, it } from 'vitest';
import { playSession } from './testSession';

/** `SESSION_SEED=7 npx vitest run renderer/conversation/history/sessions.test.ts` plays one, `SESSIONS=1000` as many. */
const { SESSION_SEED, SESSIONS } = process.env;
const first = Number(SESSION_SEED ?? 1);
const count = Number(SESSIONS ?? (SESSION_SEED ? 1 : 60));

// The first connection of a page is not like the others.
beforeAll(() => playSession(0));

it('holds of rooms and messages what the server holds, whatever happens', { timeout: 7_200_000 }, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await playSession(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  expect(bad.join('\n')).toBe('');
});
