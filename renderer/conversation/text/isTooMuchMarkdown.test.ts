import { expect, it } from 'vitest';
import { isTooMuchMarkdown } from './isTooMuchMarkdown';

it.each([
  ['a long text', 'Some **bold** words.\n\n'.repeat(700), false],
  ['too long a text', 'word '.repeat(4000), true],
  ['quotes in each other', `${'> '.repeat(20)}x`, true],
  ['marks in each other', '*a _b '.repeat(600), true],
])('returns whether formatting would freeze the window, for %s', (_name, text, isTooMuch) => {
  expect(isTooMuchMarkdown(text)).toBe(isTooMuch);
});
