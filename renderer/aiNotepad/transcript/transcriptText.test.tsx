import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { highlightMatches, normalizeQuoteText, SPEAKER_ID_PATTERN, SPEAKER_SIDE_PREFIX } from './transcriptText';

test('highlights search terms', () => {
  const marked = (text: string, terms: string[]) => renderToStaticMarkup(highlightMatches(text, terms));
  expect(marked('Plan (A) planned', ['plan', 'planned', '(a)', ''])).toBe(
    '<mark class="p-0">Plan</mark> <mark class="p-0">(A)</mark> <mark class="p-0">planned</mark>',
  );
  expect(marked('Plan', [])).toBe('Plan');
});

test('compares quotes without their punctuation, capitals and extra spaces', () => {
  expect(normalizeQuoteText('“We’ll  open in April…”')).toBe('well open in april');
});

test("recognises generated speaker IDs, and the marks that tell the user's own lines from others", () => {
  const ids = ['me', 'them', 'them_b', 's12', 'Sam', 's1234', 'them_'];
  expect(ids.filter((id) => SPEAKER_ID_PATTERN.test(id))).toEqual(['me', 'them', 'them_b', 's12']);
  expect([SPEAKER_SIDE_PREFIX.exec(' [ r ]: Yes')?.[1], 'x [R]'.replace(SPEAKER_SIDE_PREFIX, '')]).toEqual([
    'r',
    'x [R]',
  ]);
});
