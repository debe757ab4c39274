/*
 * Checks the text helpers of the transcript: highlighting search terms, normalizing quotes, and
 * recognising speaker IDs and side marks.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { highlightMatches, normalizeQuoteText, SPEAKER_ID_PATTERN, SPEAKER_SIDE_PREFIX } from './transcriptText';

test('highlights each search term completely, even if one term contains another', () => {
  const marked = (text: string, terms: string[]) => renderToStaticMarkup(highlightMatches(text, terms));
  // The longest term is tried first, so "planned" is marked as a whole and not just its "plan".
  // Brackets in "(a)" are matched literally, and the empty term is dropped.
  expect(marked('Plan (A) planned', ['plan', 'planned', '(a)', ''])).toBe(
    '<mark class="p-0">Plan</mark> <mark class="p-0">(A)</mark> <mark class="p-0">planned</mark>',
  );
  expect(marked('Plan', [])).toBe('Plan');
});

test('ignores quotation marks, capitals and extra spaces when comparing quotes', () => {
  expect(normalizeQuoteText('“We’ll  open in April…”')).toBe('well open in april');
});

test('recognises IDs of unnamed speakers, such as s12, and marks at the start of a line, such as [R]', () => {
  const ids = ['me', 'them', 'them_b', 's12', 'Sam', 's1234', 'them_'];
  // "s1234" has one digit too many, "them_" lacks its ending, and "Sam" has a capital letter and
  // no digits.
  expect(ids.filter((id) => SPEAKER_ID_PATTERN.test(id))).toEqual(['me', 'them', 'them_b', 's12']);
  expect([SPEAKER_SIDE_PREFIX.exec(' [ r ]: Yes')?.[1], 'x [R]'.replace(SPEAKER_SIDE_PREFIX, '')]).toEqual([
    'r',
    'x [R]',
  ]);
});
