// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { simulateSending } from './testing/simulateSending';

/**
 * Each seed is one random scenario. `SENDING_SEED=7 npx vitest run renderer/composer/sending.test.ts` runs a single
 * one, and `SENDING_RUNS=1000` runs more of them.
 */
const { SENDING_SEED, SENDING_RUNS } = process.env;
const first = Number(SENDING_SEED ?? 1);
const count = Number(SENDING_RUNS ?? (SENDING_SEED ? 1 : 15));

beforeAll(() => void vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') }));
afterAll(() => void vi.useRealTimers());

it('neither loses nor duplicates messages when requests fail and the app restarts at random times', {
  timeout: 7_200_000,
}, async () => {
  // Loads all modules first, in an extra run. Otherwise, a seed could have a different result when it is tested alone.
  await simulateSending(0);
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateSending(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  expect(bad.join('\n')).toBe('');
});
