// @vitest-environment jsdom
import { writeFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { playSession } from './testSession';

const { SESSION_SEED, SESSIONS } = process.env;
const first = Number(SESSION_SEED ?? 1);
const count = Number(SESSIONS ?? 5);

// The first connection of a page is not like the others.
beforeAll(() => playSession(0));

it('page and server agree', { timeout: 3_600_000 }, async () => {
  const started = performance.now();
  const bad: string[] = [];
  for (let seed = first; seed < first + count; seed += 1) {
    const lines: string[] = [];
    const faults = await playSession(seed, (line) => lines.push(line));
    if (faults.length > 0)
      bad.push(`seed ${seed}:\n  ${faults.join('\n  ')}${count === 1 ? `\n${lines.join('\n')}` : ''}`);
  }
  writeFileSync(
    '/tmp/history/sessions.txt',
    `${bad.join('\n')}\n${bad.length} of ${count} differ in ${performance.now() - started} ms\n`,
  );
  expect(bad).toEqual([]);
});
