// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { holdsChange, joinNoteTexts } from './joinNoteTexts';

describe('joinNoteTexts', () => {
  const base = '<h1>Plan</h1><p>one two</p><p>end</p>';
  // Each row holds a name, the common base, the user's text, the other text and the expected
  // result. Where both add something at the same place, theirs comes first: from "a", "a mine" and
  // "a theirs" become "a theirs mine". A word that both changed is kept in both forms, as in
  // "planned plans", so nobody's typing is lost.
  it.each([
    [
      'an untouched text',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
    ],
    [
      'changes of two lines',
      base,
      '<h1>Plan A</h1><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>one two</p><p>the end</p>',
      '<h1>Plan A</h1><p>one two</p><p>the end</p>',
    ],
    [
      'new lines at one place',
      base,
      '<h1>Plan</h1><p>mine</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>mine</p><p>one two</p><p>end</p>',
    ],
    ['words at one place', '<p>a</p>', '<p>a mine</p>', '<p>a theirs</p>', '<p>a theirs mine</p>'],
    ['one word changed by both', '<p>plan</p>', '<p>plans</p>', '<p>planned</p>', '<p>planned plans</p>'],
    ['two first words', '', 'mine', 'theirs', 'theirs mine'],
    [
      'a line that one deletes and the other writes in',
      '<p>a</p><p>b c</p>',
      '<p>a</p>',
      '<p>a</p><p>b new c</p>',
      '<p>a</p>new ',
    ],
    [
      'a change that is there already',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a mine</p><p>more</p>',
      '<p>a mine</p><p>more</p>',
    ],
    [
      'a change that is there among others',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a theirs mine</p>',
      '<p>a theirs mine</p>',
    ],
    [
      'a Chinese sentence',
      '<p>我们去学校</p>',
      '<p>我们明天去学校</p>',
      '<p>我们去学校吧</p>',
      '<p>我们明天去学校吧</p>',
    ],
    ['ends of a Chinese sentence', '<p>我们</p>', '<p>我们去</p>', '<p>我们都</p>', '<p>我们都去</p>'],
    [
      'one place in a Chinese sentence',
      '<p>我去学校</p>',
      '<p>我去商店</p>',
      '<p>我去公园</p>',
      '<p>我去公园 我去商店</p>',
    ],
    ['lines that both split', '<p>ab cd</p>', '<p>ab</p><p>cd</p>', '<p>ab <b>cd</b></p>', '<p>ab</p><p><b>cd</b></p>'],
    [
      'a word that one is still writing',
      '<p>I will br</p>',
      '<p>I will bring</p>',
      '<p>I will br the poles</p>',
      '<p>I will bring the poles</p>',
    ],
  ])('merges %s', (_name, from, mine, theirs, joined) => {
    // The argument order matters: the base first, then the user's text, then the text it is merged
    // into. Swapping the last two would reverse the order of words added at one place.
    const text = joinNoteTexts(from, mine, theirs);
    // Runs of whitespace count as one space here, so the rows fix the words, tags and their order,
    // but not the kind or number of spaces between them.
    expect(text.replace(/\s+/g, ' ')).toBe(joined);
    // If a response was lost, a change may be merged a second time. That must not change the text again.
    expect(joinNoteTexts(from, mine, text).trim()).toBe(text.trim());
  });

  it('merges long texts quickly, even when almost every word has changed', () => {
    // Builds 2000 paragraphs of twelve words, so 24,000 words per text. The line number in each
    // word makes the paragraphs differ from one another, while no word is shared between the three
    // texts.
    const long = (word: string) =>
      Array.from({ length: 2000 }, (_, line) => `<p>${`${word}${line} `.repeat(12)}</p>`).join('');
    const joined = joinNoteTexts(long('a'), long('mine'), long('theirs'));
    expect(joined).toContain('mine1999');
    expect(joined).toContain('theirs1999');
  });
});

// The change adds "mine" after "a". It still counts as contained when "a" has become "b" and
// another line follows, because the added word is there.
it.each([
  ['the text itself', '<p>a mine</p>', true],
  ['a text that was worked on', '<p>b mine</p><p>c</p>', true],
  ['the text before it', '<p>a</p>', false],
  ['another text that was written over it', '<p>a theirs</p>', false],
])('knows whether a change is contained in %s', (_name, server, isThere) => {
  // The comparison is strict, which matters because isOverwritten reacts only to an exact false.
  // No later changes are passed, so the server's text alone decides.
  expect(holdsChange({ base: '<p>a</p>', html: '<p>a mine</p>' }, server)).toBe(isThere);
});
