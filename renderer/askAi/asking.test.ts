// @vitest-environment jsdom
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { simulateAsking } from './testAsking';

/**
 * Each run performs random actions, which depend only on its seed. To repeat the run with seed 7, and to see its steps
 * if it fails: `ASKING_SEED=7 npx vitest run renderer/askAi/asking.test.ts`. `ASKING_RUNS=1000` sets the number of
 * runs.
 */
const { ASKING_SEED, ASKING_RUNS } = process.env;
const first = Number(ASKING_SEED ?? 1);
const count = Number(ASKING_RUNS ?? (ASKING_SEED ? 1 : 12));

beforeAll(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('never shows an answer, a confirmation or a form in another conversation or account', {
  timeout: 7_200_000,
}, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateAsking(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  expect(bad.join('\n')).toBe('');
});
