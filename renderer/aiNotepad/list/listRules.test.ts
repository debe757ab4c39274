// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { Conf } from '../../foundation/config/Conf';
import type { NotepadMeeting } from '../records/meetingRecords';
import { searchTokensOf } from '../search/noteSearch';
import { aNote } from '../testRecords';
import { groupMeetings } from './groupMeetings';
import {
  findMatchRanges,
  isFoundBelowTitle,
  matchSnippet,
  meetingSearchMatch,
  shortenStart,
} from './meetingSearchMatch';
import { noteMenuItems } from './noteMenuItems';

/**
 * In Berlin, which is two hours ahead of UTC in June, this is 14:00 on June 10. So "today" begins
 * at 22:00 UTC on June 9.
 */
const now = Date.parse('2026-06-10T12:00:00Z');
const zone = 'Europe/Berlin';

beforeEach(() => {
  vi.spyOn(Conf, 'Get').mockReturnValue({ UserTimeZone: zone } as never);
});

const edited = (id: number, updated_at?: string, more: Partial<NotepadMeeting> = {}) =>
  aNote(id, { updated_at, ...more });
/**
 * Reduces each group to its key, heading and note IDs, so that one comparison covers the order of
 * the groups and of the notes in them.
 */
const shape = (groups: ReturnType<typeof groupMeetings>) =>
  groups.map(({ key, label, meetings }) => [key, label, meetings.map(({ id }) => id)]);

// Notes 4 and 5 lie on either side of a limit: the week begins six days before today, on June 4 at
// 00:00 in Berlin, which is 22:00 UTC on June 3. Note 1 is dated tomorrow and still belongs to
// "Today", because that group has no end.
it('groups notes by the day on which they were edited', () => {
  const notes = [
    edited(1, '2026-06-11T09:00:00Z'),
    // In the user's time zone, this is already June 10.
    edited(2, '2026-06-09T22:30:00Z'),
    edited(3, '2026-06-09T21:30:00Z'),
    edited(4, '2026-06-04T10:00:00Z'),
    edited(5, '2026-06-03T10:00:00Z'),
    edited(6, '2025-11-03T10:00:00Z'),
    edited(7),
    edited(8, '2026-06-01T10:00:00Z', { pinned: true }),
    edited(9, '2026-06-02T10:00:00Z'),
  ];
  // Months are sorted by falling rank numbers: June 2026 has 1,000,000 − (12 × 2026 + 5) = 975,683
  // and November 2025 has 975,690, so June comes first. Only the month of another year shows its
  // year. Note 8 is in the pinned group alone, whatever its date, and note 7 has no valid date, so
  // it comes last.
  expect(shape(groupMeetings(notes, { sort: 'edited', grouped: true, now, zone }))).toEqual([
    ['pinned', 'Pinned', [8]],
    ['today', 'Today', [1, 2]],
    ['yesterday', 'Yesterday', [3]],
    ['week', 'Previous 7 days', [4]],
    ['month:2026-06', 'June', [5, 9]],
    ['month:2025-11', 'November 2025', [6]],
    ['rest', 'Earlier', [7]],
  ]);
});

it('shows no date headings for notes sorted by title, nor for search results', () => {
  const notes = [edited(1, '2026-06-10T09:00:00Z'), edited(2)];
  const options = { now, zone, grouped: true } as const;
  // Sorting by title ignores the dates, so both notes fall into the group `rest`. It needs no
  // heading when it is the only group, but gets one as soon as pinned notes stand above it.
  expect(shape(groupMeetings(notes, { ...options, sort: 'title' }))).toEqual([['rest', null, [1, 2]]]);
  const withPinned = [...notes, edited(3, undefined, { pinned: true })];
  expect(shape(groupMeetings(withPinned, { ...options, sort: 'title' }))).toEqual([
    ['pinned', 'Pinned', [3]],
    ['rest', 'Notes', [1, 2]],
  ]);
  // Without grouping, even the pinned note stays at its place in the given order.
  expect(shape(groupMeetings(withPinned, { ...options, grouped: false, sort: 'edited' }))).toEqual([
    ['all', null, [1, 2, 3]],
  ]);
});

it.each([
  ['Café au lait', 'cafe', ['Café']],
  // An emoji, which has two UTF-16 units, and a letter whose lower case has two.
  ['🙂 Straße İstanbul', 'i̇stanbul', ['İstanbul']],
  ['tent, Tents and tents', 'tent', ['tent', 'Tent', 'tent']],
  ['nothing here', 'tent', []],
])('in the text %j, highlights the matches of the search %j', (text, query, found) => {
  // The ranges count whole characters, not UTF-16 units, and the end is exclusive. So the text is
  // spread into characters before it is cut. In the second example the match begins at 9, while
  // its UTF-16 index is 10 because of the emoji.
  const ranges = findMatchRanges(text, searchTokensOf(query));
  expect(ranges.map(([start, end]) => [...text].slice(start, end).join(''))).toEqual(found);
});

it('a search result shows the words around the first match', () => {
  const words = 'word '.repeat(100);
  // The match begins at character 31, near enough to the start for the snippet to keep everything
  // before it. Only the end is cut, which the ellipsis shows.
  const early = matchSnippet(`${'x'.repeat(30)} tent ${words}`, ['tent']);
  expect(early?.snippet).toMatch(/^x{30} tent .*…$/);
  // Here 500 characters precede the match, so both ends are cut. The ranges must refer to the
  // shortened snippet, including its leading ellipsis, and not to the full text.
  const late = matchSnippet(`${words}tent ${words}`, ['tent']);
  expect(late?.snippet).toMatch(/^….*tent.*…$/);
  const [start, end] = late?.ranges[0] ?? [0, 0];
  expect([...(late?.snippet ?? '')].slice(start, end).join('')).toBe('tent');
});

it('a row shows little text before the first match, so that a narrow list does not cut off the match', () => {
  const { snippet, ranges } = shortenStart({
    snippet: `🙂${'x'.repeat(48)} tent, a tent`,
    ranges: [
      [58, 62],
      [50, 54],
    ],
  });
  // Of the 50 characters before the match, 20 remain: 19 letters and the space. With the ellipsis,
  // the match moves from 50 to 21, so each range shifts by 29, and the second one begins at 29.
  expect(snippet).toBe(`…${'x'.repeat(19)} tent, a tent`);
  expect(ranges.map(([start, end]) => [...snippet].slice(start, end).join(''))).toEqual(['tent', 'tent']);
  const short = { snippet: 'a tent', ranges: [[2, 6]] } satisfies Parameters<typeof shortenStart>[0];
  // Only two characters precede this match, so nothing is cut and no ellipsis is added.
  expect(shortenStart(short)).toEqual(short);
});

// A match from the server counts only if `match_query` equals the current search and the match is
// complete. One found for "te" may be left over from an earlier search, and one without a snippet
// can't be displayed.
it.each([
  ['a match in the title', { title: 'Winter tent' }, 'title'],
  ['a match in the text', { notes_html: '<p>Call</p><p>about the tent</p>' }, 'notes'],
  [
    'a match that the server has reported',
    { match: { field: 'transcript', snippet: 'a tent', ranges: [[2, 6]] }, match_query: 'tent' },
    'transcript',
  ],
  [
    'a match from another search',
    { match: { field: 'summary', snippet: 'a', ranges: [] }, match_query: 'te' },
    undefined,
  ],
  ['an invalid match', { match: { field: 'summary' }, match_query: 'tent' }, undefined],
])(
  'given %s, returns the part of the note that matches a search, and whether the row has an extra line for it',
  (_, fields, field) => {
    const note = aNote(1, fields as Partial<NotepadMeeting>);
    expect(meetingSearchMatch(note, 'tent')?.field).toBe(field);
    // The title is visible in the row anyway, so a match there needs no extra line. In the layout
    // of the list, such a line makes a row 32 pixels higher.
    expect(isFoundBelowTitle(note, 'tent', ['tent'])).toBe(field !== undefined && field !== 'title');
  },
);

// The last value lists the keys of the disabled items in the order of the menu. It is empty if
// every item can be used.
it.each<[string, Partial<NotepadMeeting>, boolean, string]>([
  ['an ordinary note', { has_ai_lifecycle: false }, true, ''],
  ['a note while offline', { has_ai_lifecycle: false }, false, 'rename move pin send'],
  [
    'a note that is not on the server yet',
    { id: 'local-1', has_ai_lifecycle: false },
    true,
    'window rename move pin send copy_link',
  ],
  ['somebody else’s note', { status: 'completed', can_edit: false, can_delete: false }, true, 'rename pin delete'],
  ['a meeting that is being recorded', { status: 'capturing' }, true, 'send delete'],
  ['a deleted note while offline', { deleted_at: '2026-01-01' }, false, 'restore'],
])('the menu of a note disables the actions that are impossible for %s', (_, fields, isOnline, disabled) => {
  const items = noteMenuItems(aNote(1, fields), { isOnline, isDesktop: true });
  const closed = items.filter((each) => each.disabled);
  expect(closed.map(({ key }) => key).join(' ')).toBe(disabled);
});
