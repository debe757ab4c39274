/*
 * Tests the import from the server's answer to the final result, without rendering components.
 * Small builders make raw rows, which pass through the real `toMemberImportPreview`, so the
 * expectations also depend on how it fills in absent fields. The choices then come from
 * `newImportSelection`, as the defaults a user would start with. Further tests cover the size
 * limit for texts and the reading of files.
 */
import { describe, expect, it, test } from 'vitest';
import { toMemberImportPreview } from '../../server/chatAdapters/memberImport';
import type { MemberImportPreview } from '../../server/chatAdapters/records';
import { importOutcome, toImportResult } from './importOutcome';
import {
  checkImportText,
  type ImportPurpose,
  newImportSelection,
  pickedImportPeople,
  selectionForImportList,
} from './importSelection';
import { readMemberImportFile } from './readMemberImportFile';

const person = (id: number) => ({ id, name: `Person ${id}` });
/**
 * Rows carry no index here. The expected results below show that a row's position serves as its
 * index.
 */
const ready = (id: number, list = '') => ({ status: 'ready', person: person(id), given: { list } });
const pick = (candidates: object[], list = '') => ({ status: 'pick', candidates, given: { list } });
/**
 * Extra fields use the server's names, such as `member_count`. The cast is needed because the
 * conversion can also return null.
 */
const reviewOf = (rows: object[], more: object = {}) => toMemberImportPreview({ rows, ...more }) as MemberImportPreview;
/**
 * Gives each person a different ID, from 1 to `count`. Repeated IDs would be merged and make the
 * count too low.
 */
const many = (count: number) => Array.from({ length: count }, (_, index) => ready(index + 1));

describe('choosing people from an imported list', () => {
  it('preselects a person only if nobody else matches the same line of the list', () => {
    const review = reviewOf([
      pick([person(1)]),
      pick([{ ...person(2), available: false }]),
      pick([person(3), { ...person(4), available: false }]),
    ]);
    // Row 0 has one available match. Row 1 has one who can't be added. Row 2 has two matches, and
    // gets no default although just one of them is available.
    expect([...newImportSelection(review, 'room').picked]).toEqual([[0, 1]]);
  });

  it('returns each selected person once, beginning with those who clearly match a line', () => {
    const review = reviewOf([pick([person(2)]), ready(1), ready(2), ready(3)]);
    const selection = newImportSelection(review, 'room');
    // Person 2 is both a clear match and the preselected one in row 0. Clear matches come first,
    // so the order is 1, 2, 3 and the second 2 is dropped.
    expect(pickedImportPeople(review, selection).map(({ id }) => id)).toEqual([1, 2, 3]);
    // Index 1 is person 1. Person 2 loses the tick at index 2 but stays in the result through the
    // pick in row 0.
    const unticked = { ...selection, ticked: new Set([1]) };
    expect(pickedImportPeople(review, unticked).map(({ id }) => id)).toEqual([1, 2]);
  });

  it('switching to another list of the imported text selects all its clear matches and forgets choices for other lists', () => {
    const review = reviewOf([ready(1, 'A'), ready(2, 'B'), pick([person(3)], 'A'), pick([person(4)], 'B')]);
    // Starts with no ticks, so a tick after the switch must come from the switch itself.
    const none = { ...newImportSelection(review, 'room'), ticked: new Set<number>() };
    const inB = selectionForImportList(review, none, 'B');
    expect(pickedImportPeople(review, inB).map(({ id }) => id)).toEqual([2, 4]);
    const all = selectionForImportList(review, inB, '');
    // Going back to all lists ticks persons 1 and 2 again. Person 3 stays out, because the pick
    // for list A was forgotten on the way to B, while the pick of person 4 is kept.
    expect(pickedImportPeople(review, all).map(({ id }) => id)).toEqual([1, 2, 4]);
  });
});

// Each case gives a title, the purpose, the number of people, the server's conversation fields,
// the expected text and any expected flags. No case sets a group limit, so the 20 comes from the
// conversion. In a new conversation the user counts too: 19 people make 20 and fit, while 20 make
// 21, one too many.
test.each<[string, ImportPurpose, number, object, string, object]>([
  ['nobody', 'room', 0, {}, 'Pick at least one person.', { blocked: true }],
  ['one person to a room', 'room', 1, {}, '1 person will be added.', {}],
  [
    'too many people to a group',
    'room',
    2,
    { room_type: 'group', member_count: 19 },
    "That takes this group past 20 people — you'll be asked to make it a private channel first.",
    {},
  ],
  ['people to a new channel', 'channel', 2, {}, 'A channel with 2 people and you.', {}],
  ['one person to a new conversation', 'conversation', 1, {}, 'This will be a direct message.', {}],
  [
    'as many people to a new conversation as a group can have',
    'conversation',
    19,
    {},
    'This will be a group of 20, you included.',
    {},
  ],
  [
    'more people to a new conversation than a group can have',
    'conversation',
    20,
    { can_create_channels: true },
    '21 people with you — more than a group holds, so this will be a private channel.',
    { nameForced: true },
  ],
  [
    'too many people for a group, without the right to create channels',
    'conversation',
    20,
    {},
    'Groups hold up to 20 people, you included. Untick 1 to continue.',
    { blocked: true },
  ],
])('describes the result when the user adds %s', (_, purpose, count, conversation, text, more) => {
  const review = reviewOf(many(count), { conversation, list: { name: 'Crew' } });
  // Cases with an empty last object also check that neither `blocked` nor `nameForced` is set.
  expect(importOutcome(review, newImportSelection(review, purpose), purpose)).toEqual({ text, ...more });
});

test('importing a list into an existing room adds only its people, but a new channel also gets the name and settings of the list', () => {
  const review = reviewOf(many(2), {
    list: { name: 'Crew', channel_name: 'crew', description: 'Tents', visibility: 'private' },
    settings: { values: { im_permission: 'G' }, carried: [{ setting: 'Posting', choice: 'Admins' }] },
    photo: { status: 'ready', signed_id: 'p1' },
  });
  // Uses the default choices for each purpose, which is why the channel and the conversation
  // differ in whether they take the name.
  const resultFor = (purpose: ImportPurpose) => toImportResult(review, newImportSelection(review, purpose), purpose);
  expect(resultFor('room')).toMatchObject({ channelName: '', topic: '', settings: {}, photoSignedId: '' });
  const brought = { topic: 'Tents', visibility: 'private', settings: { im_permission: 'G' }, photoSignedId: 'p1' };
  // The list has both names, and `channel_name` wins over `name`, hence "crew" and not "Crew".
  expect(resultFor('channel')).toMatchObject({ channelName: 'crew', ...brought });
  // A conversation doesn't use the name by default, and two people plus the user are too few to
  // force it.
  expect(resultFor('conversation')).toMatchObject({ channelName: '', ...brought });
});

test('rejects an imported text that has too many bytes', () => {
  // Equals 2 × 1024 × 1024. The letter é takes two bytes in UTF-8, so half as many of them reach
  // the limit exactly, and one more "a" exceeds it. Counting characters instead of bytes would
  // wrongly accept that last text.
  const limit = 2_097_152;
  expect(checkImportText(' \n')).toContain('Paste a list');
  expect([checkImportText('a'.repeat(limit)), checkImportText('é'.repeat(limit / 2))]).toEqual([null, null]);
  expect(checkImportText('a'.repeat(limit + 1))).toContain('larger than 2 MB');
  expect(checkImportText(`${'é'.repeat(limit / 2)}a`)).toContain('larger than 2 MB');
});

// One byte is enough to refuse the spreadsheet, so its type decides, even in capitals. The PDF is
// also too large, yet its type is the reason shown. The .csv file is refused for its size.
test.each([
  ['Staff.XLSX', 1, /Spreadsheet/],
  ['List.PDF', 3_000_000, /Documents/],
  ['list.csv', 3_000_000, /larger than 2 MB/],
])('does not import the file %s with %i bytes, and shows the reason', async (name, size, words) => {
  const result = await readMemberImportFile(new File(['a'.repeat(size)], name));
  expect(result.error).toMatch(words);
});

test('reads the text of an imported .txt file', async () => {
  // A successful result has no `error`, which is what `MemberImportPanel` tests for.
  expect(await readMemberImportFile(new File(['Ann\nBob'], 'list.txt'))).toEqual({ text: 'Ann\nBob' });
});
