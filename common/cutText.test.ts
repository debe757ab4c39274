import { expect, it } from 'vitest';
import { cutText } from './cutText';

it.each([
  ['Lunch 🍕', 8, 'Lunch 🍕'],
  ['Lunch 🍕', 7, 'Lunch '],
  ['🍕🍕', 2, '🍕'],
  ['Lunch', 3, 'Lun'],
])('%s in %i characters', (text, length, cut) => expect(cutText(text, length)).toBe(cut));
