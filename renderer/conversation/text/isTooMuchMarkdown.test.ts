/*
 * Checks each limit on formatting with a text that exceeds it, and one long text that stays within
 * them.
 */
import { expect, it } from 'vitest';
import { isTooMuchMarkdown } from './isTooMuchMarkdown';

// The first text has 15,400 characters and 1,400 marks, but passes because marks are counted per
// paragraph.
it.each([
  ['a long text', 'Some **bold** words.\n\n'.repeat(700), false],
  ['a text that is too long', 'word '.repeat(4000), true],
  ['deeply nested quotes', `${'> '.repeat(20)}x`, true],
  ['more than a thousand formatting marks', '*a _b '.repeat(600), true],
])('returns whether formatting %s could freeze the window or exceed the stack', (_name, text, isTooMuch) => {
  expect(isTooMuchMarkdown(text)).toBe(isTooMuch);
});
