/*
 * Tests how `mergeServerOutline` combines the shown outline with one from the server, and when it
 * treats missing words as overwritten or as deleted. Outlines are written as short strings, and
 * `textOf` turns results back into such strings. Longer tests pass the returned `blocks` and
 * `memory` on to the next merge, so the order of the calls stands for the order in which loads and
 * responses arrive.
 */
import { expect, test } from 'vitest';
import type { OutlineBlock } from '../records/artifactRecords';
import { mergeServerOutline, type RecentOutlines, recentOutlines } from './knownOutlines';

/**
 * Creates an outline from a string. For example, "a one | b two" has two lines, with the IDs a and b and the texts
 * "one" and "two".
 */
const outline = (text: string, source: OutlineBlock['source'] = 'edited'): OutlineBlock[] =>
  text.split(' | ').map((line) => {
    // Only the first space ends the ID, so double spaces and spaces at the end stay in the text.
    const [id = '', ...words] = line.split(' ');
    return { id, kind: 'bullet', text: words.join(' '), source, anchors: [] };
  });
const textOf = (blocks: readonly OutlineBlock[]) => blocks.map(({ id, text }) => `${id} ${text}`).join(' | ');

/**
 * Returns the `RecentOutlines` after the outlines in `sent` were sent one after the other, and the server has confirmed
 * only the first one.
 */
const memory = (...sent: string[]): RecentOutlines => ({
  confirmed: outline(sent[0] ?? ''),
  known: sent.map((text, at) => ({ blocks: outline(text), at })),
  missed: [],
});
const all = (...sent: string[]): RecentOutlines => ({ ...memory(...sent), confirmed: outline(sent.at(-1) ?? '') });

// In both rows, `saved` equals a known outline that is not older than `confirmed`. So nobody else
// has edited it, and the shown text stays.
test.each<[string, shown: string, known: RecentOutlines, saved: string, after: string]>([
  [
    'a line was deleted, and restored before the server received the deletion',
    'a one | b two',
    memory('a one | b two', 'a one'),
    'a one',
    'a one | b two',
  ],
  ['the server has not received the last save', 'a one more', memory('a one', 'a one more'), 'a one', 'a one more'],
])(
  'when only one user edits an outline, an older version from the server does not replace the typed text: %s',
  (_name, shown, known, saved, after) => {
    expect(textOf(mergeServerOutline(outline(shown), known, outline(saved)).blocks)).toBe(after);
  },
);

// Here `saved` matches no known outline, so the merge must guess which text the colleague had
// loaded. In the row with the split line, "one" is 1 added word away from "one new". "one my own"
// would be 3 away, but "my own" moved to the new line n, which makes it 0.995. So it is chosen,
// and "my own" doesn't appear twice.
test.each<[string, shown: string, known: RecentOutlines, saved: string, after: string]>([
  ['had loaded an earlier text', 'a one mine', all('a one', 'a one mine'), 'a one theirs', 'a one theirs mine'],
  ['had loaded the latest text', 'a one', all('a one two', 'a one'), 'a one theirs', 'a one theirs'],
  [
    'writes in the line above a line that the user has deleted',
    'a one',
    all('a one | b two', 'a one'),
    'a one more | b two',
    'a one more',
  ],
  [
    'writes in a line that the user has deleted',
    'a one',
    all('a one | b two', 'a one'),
    'a one | b two more',
    'a one | b two more',
  ],
  ['splits a line', 'a one my own', all('a one', 'a one my own'), 'a one new | n my own', 'a one new | n my own'],
  [
    'writes in another line while the user is typing a word',
    'a one w two',
    all('a one two', 'a one  two'),
    'a one  two | n new',
    'a one w two | n new',
  ],
  [
    'has added the same words in another order',
    'a one x y',
    all('a one x', 'a one y', 'a one x y'),
    'a one y x',
    'a one y x',
  ],
])(
  'adds a colleague’s changes to the outline exactly once when the colleague %s',
  (_name, shown, known, saved, after) => {
    const { blocks, memory: now } = mergeServerOutline(outline(shown), known, outline(saved));
    expect(textOf(blocks)).toBe(after);
    // The first merge has put `saved` into the known outlines. Otherwise, the second one would add
    // the colleague's words again.
    expect(textOf(mergeServerOutline(blocks, now, outline(saved)).blocks)).toBe(after);
  },
);

test('keeps a line that disappears from the server once, but deletes it if it disappears again', () => {
  const [before, typed] = ['a one', 'a one | b mine'];
  const first = mergeServerOutline(outline(typed), all(before, typed), outline(before));
  expect(textOf(first.blocks)).toBe(typed);
  const sent = { blocks: outline(typed), at: 9 };
  const known = [...first.memory.known, sent];
  // The response confirms the line but leaves it in `missed`, so the next disappearance counts as
  // the second one.
  const again = mergeServerOutline(first.blocks, { ...first.memory, known }, sent.blocks, sent);
  expect(textOf(mergeServerOutline(again.blocks, again.memory, outline(before)).blocks)).toBe(before);
  // A colleague has saved an old copy, which still contains the deleted line. The line stays deleted.
  const gone = mergeServerOutline(
    outline(before),
    { ...all(typed, before), missed: outline('b mine') },
    outline(typed),
  );
  expect(textOf(gone.blocks)).toBe(before);
});

test.each([false, true])(
  'keeps the user’s words when a colleague with a slow connection overwrites them twice (outline loaded during the save: %s)',
  (isLoaded) => {
    const first = mergeServerOutline(outline('a one mine'), all('a one', 'a one mine'), outline('a one theirs'));
    const sent = { blocks: outline('a one theirs mine too'), at: 100 };
    const sending = { ...first.memory, known: [...first.memory.known, sent] };
    const { memory: before } = isLoaded ? mergeServerOutline(sent.blocks, sending, sent.blocks) : { memory: sending };
    const saved = mergeServerOutline(sent.blocks, before, sent.blocks, sent);
    // The colleague can still be editing the outline that was replaced 5 ms ago.
    const memory = { ...saved.memory, known: recentOutlines(saved.memory, 10, 105) };
    // "a one theirs" is still known, because the outlines after it got the time 100, not 1. "mine"
    // disappears for the second time here, but the colleague's new word "more" empties `missed`,
    // so it isn't taken for a deletion.
    const after = mergeServerOutline(saved.blocks, memory, outline('a one theirs more'));
    expect(textOf(after.blocks)).toBe('a one theirs more mine too');
  },
);

test('keeps the user’s words when a colleague overwrites them before the response to the save has arrived', () => {
  const sent = { blocks: outline('a one mine'), at: 9 };
  let { blocks, memory: now } = mergeServerOutline(sent.blocks, memory('a one', 'a one mine'), sent.blocks);
  // The response arrives between two copies of the colleague's text. By then, the first merge has
  // turned the known "a one mine" into "a one theirs mine", so the sent outline is no longer known
  // and `missed` is emptied. Otherwise, "mine" would count as deleted in the last round.
  for (const saved of ['a one theirs', 'a one mine', 'a one theirs'])
    ({ blocks, memory: now } = mergeServerOutline(
      blocks,
      now,
      outline(saved),
      saved === 'a one mine' ? sent : undefined,
    ));
  expect(textOf(blocks)).toBe('a one theirs mine');
});

test('when the server’s response to a save contains a colleague’s changes, shows them and keeps the text that was typed meanwhile', () => {
  const sent = { blocks: outline('a one | b two | c three'), at: 2 };
  const known = memory('a one | b two', textOf(sent.blocks));
  const response = outline('a one theirs | b two');
  // The merge starts from the sent outline, which contains c. So its absence in the response
  // counts as a deletion by the colleague.
  expect(textOf(mergeServerOutline(outline('a one | b two mine | c three'), known, response, sent).blocks)).toBe(
    'a one theirs | b two mine',
  );
});

test('a rewrite by the AI does not replace a line that the user has changed since the last save', () => {
  // "one" is closer to "one and all" than "one two" is, with 2 changed words instead of 3. But for
  // the source `ai`, the merge starts from the latest text, so "two" isn't kept as the user's own
  // word.
  const known = all('a one', 'a one two');
  const rewritten = outline('a one and all', 'ai');
  const after = ['a one two', 'a one two ', 'a one two three'].map((shown) =>
    textOf(mergeServerOutline(outline(shown), known, rewritten).blocks),
  );
  expect(after).toEqual(['a one and all', 'a one and all ', 'a one two three']);
});

test('when a colleague deletes text during a save and restores it later, the text is shown again', () => {
  const sent = { blocks: outline('a one two three | b mine'), at: 2 };
  const known = { ...memory('a one two three'), known: [...memory('a one two three').known, sent] };
  const read = mergeServerOutline(sent.blocks, known, outline('a one more'));
  const saved = mergeServerOutline(read.blocks, read.memory, outline('a one more | b mine'), { ...sent, at: 3 });
  expect(textOf(saved.blocks)).toBe('a one more | b mine');
  // The sent outline, which still had "two three", was not added to the known ones after the save.
  // If it were there, it would be the closest origin, and the restored words would look old and
  // stay hidden.
  const after = mergeServerOutline(saved.blocks, saved.memory, outline('a one more two three | b mine'));
  expect(textOf(after.blocks)).toBe('a one more two three | b mine');
});

// The words in `missed` are joined with spaces and split again later, so the second row checks
// that a full stop survives this.
test.each(['a one | b two', 'a one | b two.'])(
  'a line that a colleague deletes again after it was restored once stays deleted: %s',
  (before) => {
    const first = mergeServerOutline(outline(before), all('a one', before), outline('a one'));
    const sent = { blocks: first.blocks, at: 1 };
    const second = mergeServerOutline(first.blocks, first.memory, first.blocks, sent);
    expect(textOf(mergeServerOutline(second.blocks, second.memory, outline('a one')).blocks)).toBe('a one');
  },
);
