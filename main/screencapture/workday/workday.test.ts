// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { simulateWorkday } from './testWorkday';

/**
 * `WORKDAY_SEED=7 npx vitest run main/screencapture/workday` simulates only day 7. `WORKDAYS=500` simulates 500 days.
 */
const { WORKDAY_SEED, WORKDAYS } = process.env;
const first = Number(WORKDAY_SEED ?? 1);
const count = Number(WORKDAYS ?? (WORKDAY_SEED ? 1 : 5));

// Uploaded videos are stored unprocessed. The processing has its own tests.
vi.mock('../../../tenant/recorder/ffmpeg', () => ({ probeMedia: async () => null, indexVideo: async () => {} }));

beforeAll(
  () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }),
);
afterAll(() => void vi.useRealTimers());

it('after a simulated day, each capture exists exactly once, for the user who made it', {
  timeout: 7_200_000,
}, async () => {
  // Day 0 isn't checked. It only loads the modules that the app loads on demand, because loading them could change the
  // result of a checked day.
  await simulateWorkday(0);
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateWorkday(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(bad.length === 0 ? lines : [])].join('\n  '));
  }
  // `expect` would shorten a long list of errors.
  if (bad.length > 0) expect.fail(bad.join('\n'));
});
