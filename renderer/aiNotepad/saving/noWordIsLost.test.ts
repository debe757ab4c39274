// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { simulateNotepads } from '../testing/simulateNotepads';

/**
 * The test plays random sequences of edits. `NOTES_SEED=7 npx vitest run renderer/aiNotepad/saving` repeats sequence 7,
 * and `NOTES_RUNS=1000` plays 1,000 sequences.
 */
const { NOTES_SEED, NOTES_RUNS } = process.env;
const first = Number(NOTES_SEED ?? 1);
const count = Number(NOTES_RUNS ?? (NOTES_SEED ? 1 : 25));

it('random edits on several computers lose no typed word, except just before a crash', {
  timeout: 7_200_000,
}, async () => {
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const wrong = await simulateNotepads(seed, (line) => lines.push(line));
    if (wrong.length > 0) bad.push([`seed ${seed}:`, ...wrong, ...(count === 1 ? lines : [])].join('\n  '));
  }
  expect(bad.join('\n')).toBe('');
});
