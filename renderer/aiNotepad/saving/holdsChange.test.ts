/*
 * Checks the decision whether a change must be sent again, by passing a change, the server's text
 * and sometimes the user's later changes to `holdsChange`. True means the change is kept or was
 * given up on purpose, false that it was overwritten, and undefined that the comparison can't
 * tell. Times are passed as strings, so no test depends on the clock. Where `savedAt` is missing,
 * the age is NaN and exceeds no limit, so the stricter shares of `neededPart` apply unless
 * `restored` is above 1.
 */
import { describe, expect, it } from 'vitest';
import { processorTime } from '../../foundation/testing/processorTime';
import { holdsChange } from './holdsChange';

it.each([
  ['the changed text itself', '<p>a mine</p>', true],
  ['a text that was edited since', '<p>b mine</p><p>c</p>', true],
  ['the text before the change', '<p>a</p>', false],
  ['a text that has overwritten the change', '<p>a theirs</p>', false],
])('finds out whether a change is still contained in %s', (_name, server, isThere) => {
  expect(holdsChange({ base: '<p>a</p>', html: '<p>a mine</p>' }, server)).toBe(isThere);
});

// If `bullet` were part of a line's key, the untouched list item would count as a second changed
// line. It is in the text, so one of two lines would be found, which is enough for true, and the
// lost "Samples" would go unnoticed.
it('notices that a colleague has overwritten a corrected word in a note whose bullets the server has written', () => {
  const [old, list] = ['<p>News from Robin</p>', '<ul><li>News from Lena</li></ul>'];
  const base = old + list.replace('<li>', '<li data-list="bullet">');
  expect(holdsChange({ base, html: `<p>Samples from Robin</p>${list}` }, `${old}${list}<p>Windows</p>`)).toBe(false);
});

it('finds a new line again after a colleague has deleted another line with the same word', () => {
  const [milk, jam, eggs] = ['Milk', 'Jam', 'Eggs'].map((item) => `<p>${item} - Anna</p>`);
  expect(holdsChange({ base: `${milk}${jam}`, html: `${milk}${jam}${eggs}` }, `${jam}${eggs}`)).toBe(true);
});

// All 10,000 new lines are found by their keys, so the function returns before it compares each of
// them with every line of the text. The search for old versions is short too, because only "Plan"
// was removed.
it('finds a long pasted text again without blocking the window when a colleague has added a line', () => {
  const html = Array.from({ length: 10_000 }, (_, line) => `<p>line ${line} about the tents</p>`).join('');
  const find = () => expect(holdsChange({ base: '<p>Plan</p>', html }, `<p>theirs</p>${html}`)).toBe(true);
  expect(processorTime(find)).toBeLessThan(3000);
});

const lines = (...texts: string[]) => texts.map((text) => `<p>${text}</p>`).join('');

it.each([
  [
    'keeps a new line in which a colleague has corrected a typing error',
    ['We meet every Tusday'],
    ['We meet every Tuesday'],
    true,
  ],
  ['has only a similar line of a colleague', ['call Anna today'], ['call Ben today'], false],
  [
    'has lost a correction, but has the same word in another line',
    ['Keys for Speyer'],
    ['Keys for Bonn', 'Lamps for Speyer'],
    false,
  ],
  [
    'has lost the end of a line, but has the same word in a similar line',
    ['Keys for Bonn on Monday'],
    ['Keys for Bonn', 'Lamps for Bonn on Monday'],
    false,
  ],
  ['lacks one of several new lines, because a colleague has deleted it', ['Tent', 'Milk'], ['Tent'], true],
])('finds out whether the text of a colleague %s', (_name, mine, theirs, isThere) => {
  // The user's lines replace "Keys for Bonn", so its return shows that an edit of it was lost. "We
  // meet every Tusday" shares no word with it and counts as new: 4 of 4 words are found, as
  // "Tuesday" differs by one letter, and 3.4 are needed. "call Ben today" has only 2 of 3, and
  // 2.55 are needed.
  const base = lines('Plan', 'Keys for Bonn');
  const html = lines('Plan', ...mine);
  expect(holdsChange({ base, html }, lines('Plan', ...theirs))).toBe(isThere);
});

it('does not send a new line again if its author has corrected it and a colleague has deleted a line with the same words', () => {
  const [keys, guests, visitors] = [
    'Ask Ben for the keys',
    'Book a room for the guests',
    'Book a room for the visitors',
  ] as const;
  // Without `correction`, only 5 of the 6 words of the guests line would be found, but 5.1 are
  // needed, so it would be sent again beside its corrected version.
  const first = { base: lines(keys), html: lines(keys, guests) };
  const correction = { base: lines(keys, guests), html: lines(keys, visitors) };
  expect(holdsChange(first, lines(visitors), [correction])).toBe(true);
});

it.each([
  ['deleted', ['Milk']],
  ['edited, and has undone this', ['Milk', 'Milk and bread']],
])('does not mistake a line for an equal one that the user has %s', (_name, now) => {
  // One of two equal lines is removed, so a "Milk" in the text proves nothing. Only lines that the
  // text has more often than `html` count as returned.
  const change = { base: lines('Milk', 'Plan', 'Milk'), html: lines('Plan', ...now) };
  const later = { base: change.html, html: lines('Plan', 'Milk', 'Eggs') };
  expect(holdsChange(change, later.html, [later])).toBe(true);
});

// Three of four words match. A new line needs 3.4 of them after one second, but only 2.6 after
// more than 3.5 seconds.
it('a new line with another word is a colleague’s own line at first, and a correction of it after some seconds', () => {
  const change = { base: lines('Plan'), html: lines('Plan', 'We meet on Monday'), savedAt: '2024-06-01T12:00:00Z' };
  const isThere = (second: number) =>
    holdsChange(change, lines('Plan', 'We meet on Friday'), [], `2024-06-01T12:00:0${second}Z`);
  expect([1, 4].map(isThere)).toEqual([false, true]);
});

// After an hour, `LATEST_RESTORE_MS` has passed, so the result is true without any comparison of
// the lines.
it('does not restore a line that the user has deleted on another computer while this one was asleep', () => {
  const change = { base: lines('Plan'), html: lines('Plan', 'Milk'), savedAt: '2024-06-01T12:00:00Z' };
  const isThere = (time: string) => holdsChange(change, lines('Plan', 'Bread'), [], `2024-06-01T${time}Z`);
  expect(['12:00:05', '13:00:00'].map(isThere)).toEqual([false, true]);
});

it('sends a new line again twice if the text contains only a similar line of a colleague', () => {
  const change = { base: '<p>Plan</p>', html: '<p>Plan</p><p>call Anna about the tents</p>' };
  const isThere = (restored: number) =>
    holdsChange({ ...change, restored }, '<p>Plan</p><p>call Ben about the tents</p>');
  expect([0, 1, 2].map(isThere)).toEqual([false, false, true]);
});

describe('formatted lines', () => {
  // A tick or a heading changes a line's key but none of its words, so the result depends on
  // whether the old line is back.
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
    // The extra line keeps the text from being equal to `html`, which would return true at once.
    expect(holdsChange({ base, html }, `${theirs}<p>theirs</p>`, later)).toBe(isThere);
  });
});

it.each([
  ['has lost a question mark', 'We meet at nine', 'We meet at nine?', ['We meet at nine', 'theirs'], false],
  ['has lost an emoji', 'Ask Ben', 'Ask Ben 👍', ['Ask Ben', 'theirs'], false],
  ['has lost a line with only an emoji', 'Ask Ben', 'Ask Ben</p><p>👍', ['Ask Ben', 'theirs'], false],
  ['still has an emoji', 'Ask Ben', 'Ask Ben 👍', ['theirs', 'Ask Ben 👍'], true],
  ['has the line with an emoji, which a colleague has edited', 'Ask Ben', 'Ask Ben 👍', ['Ask Ben today 👍'], true],
  ['may have lost an empty line', 'Ask Ben', 'Ask Ben</p><p>', ['Ask Ben', 'theirs'], undefined],
  ['has lost a bold word', 'Ask Ben', 'Ask <strong>Ben</strong>', ['Ask Ben', 'theirs'], false],
])('finds out whether a text %s', (_name, old, now, there, isThere) => {
  // The words of each line stay the same here, so `holdsDetails` decides. It ignores empty lines,
  // hence the undefined.
  expect(holdsChange({ base: lines('Plan', old), html: lines('Plan', now) }, lines('Plan', ...there))).toBe(isThere);
});

// The later change is checked against the first one's `base`. For "- Eggs", the text must
// therefore contain the whole step from "Milk" to the completed line, not the interim "-".
it.each([
  ['completed "-" to "- Eggs"', ['Milk', '-'], ['Milk', '- Eggs']],
  ['deleted a comma', ['Milk,'], ['Milk', 'Eggs']],
  ['added another sign to it', ['Milk?'], ['Milk?!']],
])('does not send the older version of a line again after the user has %s', (_name, first, second) => {
  const later = { base: lines(...first), html: lines(...second) };
  const isThere = (there: readonly string[]) =>
    holdsChange({ base: lines('Milk'), html: later.base }, lines(...there, 'theirs'), [later]);
  // If a colleague has overwritten both versions, the newer one builds on the older one, so both are sent again.
  expect([second, ['Milk']].map(isThere)).toEqual([true, false]);
});
