// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { holdsChange, mergeNoteTexts } from './mergeNoteTexts';

describe('merging the texts of two users', () => {
  const base = '<h1>Plan</h1><p>one two</p><p>end</p>';
  it.each([
    [
      'changes of only one user',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
    ],
    [
      'changes in two different lines',
      base,
      '<h1>Plan A</h1><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>one two</p><p>the end</p>',
      '<h1>Plan A</h1><p>one two</p><p>the end</p>',
    ],
    [
      'new lines at the same place',
      base,
      '<h1>Plan</h1><p>mine</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>mine</p><p>one two</p><p>end</p>',
    ],
    [
      'a new line while the other user deletes a line with the same words',
      '<p>Milk - Anna</p><p>Bread - Anna</p><p>end</p>',
      '<p>Milk - Anna</p><p>Bread - Anna</p><p>Eggs - Anna</p><p>end</p>',
      '<p>Bread - Anna</p><p>end</p>',
      '<p>Bread - Anna</p><p>Eggs - Anna</p><p>end</p>',
    ],
    ['new words at the same place', '<p>a</p>', '<p>a mine</p>', '<p>a theirs</p>', '<p>a theirs mine</p>'],
    [
      'a word at the end of a line that the other user turns into a heading',
      '<p>a</p><p>b</p>',
      '<p>a mine</p><p>b</p>',
      '<h2>a</h2><p>b</p>',
      '<h2>a mine</h2><p>b</p>',
    ],
    ['a word that both users have changed', '<p>plan</p>', '<p>plans</p>', '<p>planned</p>', '<p>planned plans</p>'],
    ['the first words that two users type in an empty note', '', 'mine', 'theirs', 'theirs mine'],
    [
      'a line that one user deletes while the other writes in it',
      '<p>a</p><p>b c</p>',
      '<p>a</p>',
      '<p>a</p><p>b new c</p>',
      '<p>a</p><p>b new c</p>',
    ],
    [
      'a change that the other text already contains',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a mine</p><p>more</p>',
      '<p>a mine</p><p>more</p>',
    ],
    [
      'a change that the other text contains next to a second change',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a theirs mine</p>',
      '<p>a theirs mine</p>',
    ],
    [
      'changes at different places of a Chinese sentence',
      '<p>我们去学校</p>',
      '<p>我们明天去学校</p>',
      '<p>我们去学校吧</p>',
      '<p>我们明天去学校吧</p>',
    ],
    [
      'words that both users have added to the end of a Chinese sentence',
      '<p>我们</p>',
      '<p>我们去</p>',
      '<p>我们都</p>',
      '<p>我们都去</p>',
    ],
    [
      'changes at the same place of a Chinese sentence',
      '<p>我去学校</p>',
      '<p>我去商店</p>',
      '<p>我去公园</p>',
      '<p>我去公园 我去商店</p>',
    ],
    [
      'a line that one user splits while the other makes a word bold',
      '<p>ab cd</p>',
      '<p>ab</p><p>cd</p>',
      '<p>ab <b>cd</b></p>',
      '<p>ab</p><p><b>cd</b></p>',
    ],
    [
      'a word that one user is still typing while the other writes behind it',
      '<p>I will br</p>',
      '<p>I will bring</p>',
      '<p>I will br the poles</p>',
      '<p>I will bring the poles</p>',
    ],
    [
      'a new item above an item that the other user unticks',
      '<ul><li data-list="checked">Tent</li></ul>',
      '<ul><li data-list="unchecked">New</li><li data-list="checked">Tent</li></ul>',
      '<ul><li data-list="unchecked">Tent</li></ul>',
      '<ul><li data-list="unchecked">New</li><li data-list="unchecked">Tent</li></ul>',
    ],
  ])('merges two versions of a note: %s', (_name, from, mine, theirs, joined) => {
    const text = mergeNoteTexts(from, mine, theirs);
    expect(text.replace(/\s+/g, ' ')).toBe(joined);
    // If a response was lost, a change may be merged a second time. That must not change the text again.
    expect(mergeNoteTexts(from, mine, text).trim()).toBe(text.trim());
  });

  it.each([
    ['ticked', 'unchecked', 'checked'],
    ['unticked', 'checked', 'unchecked'],
  ])('an item can be %s while the other user adds one above it', (_name, before, after) => {
    const listOf = (...items: string[]) => `<ul>${items.join('')}</ul>`;
    const [added, tent] = ['New', 'Tent'].map(
      (item) => `<li data-list="${item === 'New' ? 'unchecked' : before}">${item}</li>`,
    ) as [string, string];
    const changed = tent.replace(before, after);
    const [one, other] = [listOf(changed), listOf(added, tent)];
    const merged = [mergeNoteTexts(listOf(tent), one, other), mergeNoteTexts(listOf(tent), other, one)];
    expect(merged).toEqual([listOf(added, changed), listOf(added, changed)]);
  });

  it('adds only the missing lines if a text is sent again after a colleague has changed one of its lines', () => {
    const [list, milk, bread, tea] = ['List', 'Milk', 'Bread', 'Tea'].map((item) => `<p>${item}</p>`);
    const text = mergeNoteTexts(`${list}`, `${list}${milk}${bread}`, `${list}${tea}${bread}`, true);
    expect(text).toBe(`${list}${tea}${bread}${milk}`);
  });

  it('merges long texts quickly, even when almost every word has changed', () => {
    const long = (word: string) =>
      Array.from({ length: 2000 }, (_, line) => `<p>${`${word}${line} `.repeat(12)}</p>`).join('');
    const joined = mergeNoteTexts(long('a'), long('mine'), long('theirs'));
    expect(joined).toContain('mine1999');
    expect(joined).toContain('theirs1999');
  });
});

it.each([
  ['the changed text itself', '<p>a mine</p>', true],
  ['a text that was edited since', '<p>b mine</p><p>c</p>', true],
  ['the text before the change', '<p>a</p>', false],
  ['a text that has overwritten the change', '<p>a theirs</p>', false],
])('finds out whether a change is still contained in %s', (_name, server, isThere) => {
  expect(holdsChange({ base: '<p>a</p>', html: '<p>a mine</p>' }, server)).toBe(isThere);
});

it('finds a new line again after a colleague has deleted another line with the same word', () => {
  const [milk, jam, eggs] = ['Milk', 'Jam', 'Eggs'].map((item) => `<p>${item} - Anna</p>`);
  expect(holdsChange({ base: `${milk}${jam}`, html: `${milk}${jam}${eggs}` }, `${jam}${eggs}`)).toBe(true);
});

it('finds a long pasted text again without blocking the window when a colleague has added a line', () => {
  const html = Array.from({ length: 5000 }, (_, line) => `<p>line ${line} about the tents</p>`).join('');
  const startedAt = performance.now();
  expect(holdsChange({ base: '<p>Plan</p>', html }, `<p>theirs</p>${html}`)).toBe(true);
  expect(performance.now() - startedAt).toBeLessThan(1000);
});

it('does not send a new line again if a colleague has corrected one of its words', () => {
  const textWith = (word: string) => `<p>Plan</p><p>call Anna about ${word} tents and the food</p>`;
  expect(holdsChange({ base: '<p>Plan</p>', html: textWith('teh') }, textWith('the'))).toBe(true);
});

it('sends a new line again twice if the text contains only a similar line of a colleague', () => {
  const change = { base: '<p>Plan</p>', html: '<p>Plan</p><p>call Anna about the tents</p>' };
  const isThere = (restored: number) =>
    holdsChange({ ...change, restored }, '<p>Plan</p><p>call Ben about the tents</p>');
  expect([0, 1, 2].map(isThere)).toEqual([false, false, true]);
});

describe('formatted lines', () => {
  const base = '<p>Plan</p><ul><li data-list="unchecked">Tent</li></ul>';
  const ticked = base.replace('unchecked', 'checked');
  const heading = base.replace(/p>/g, 'h2>');
  it.each([
    ['still has a tick', ticked, ticked, [], true],
    ['has overwritten a tick', ticked, base, [], false],
    ['has overwritten a tick that the user has removed since', ticked, base, [{ base: ticked, html: base }], true],
    ['no longer has the ticked item', ticked, '<p>Plan</p>', [], true],
    ['has overwritten a heading', heading, base, [], false],
  ])('finds out whether the text of a colleague %s', (_name, html, theirs, later, isThere) => {
    expect(holdsChange({ base, html }, `${theirs}<p>theirs</p>`, later)).toBe(isThere);
  });
});
