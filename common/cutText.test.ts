/*
 * Checks that cutting never leaves half an emoji, and when a word is cut.
 */
import { expect, it } from 'vitest';
import { cutAtWord, cutText } from './cutText';

// The emoji has length 2, so 7 characters would end in its first half.
it.each([
  ['Lunch 🍕', 8, 'Lunch 🍕'],
  ['Lunch 🍕', 7, 'Lunch '],
  ['🍕🍕', 2, '🍕'],
  ['Lunch', 3, 'Lun'],
])('cuts "%s" to %i characters', (text, length, cut) => expect(cutText(text, length)).toBe(cut));

// At 9, the space at index 5 is beyond 4.5, so the cut moves there. At 8, the space at index 2
// isn't beyond 4.
it.each([
  ['Lunch today', 11, 'Lunch today'],
  ['Lunch today', 9, 'Lunch…'],
  ['An appointment', 8, 'An appoi…'],
])('cuts "%s" to %i characters, or after a whole word if that keeps more than half of them', (text, length, cut) =>
  expect(cutAtWord(text, length)).toBe(cut),
);
