/*
 * Runs drive actions through the real reducer and checks the review that is built from the
 * resulting state. Each test opens the tool, loads a scan and applies its own actions, so rules in
 * the reducer and in `buildDuplicatesReview` are tested together. Most expectations compare one
 * short string per group, in which a symbol after a file ID shows its status. Others look at the
 * totals, the items for the trash request or the state itself.
 */
import { expect, it } from 'vitest';
import { driveActions, driveReducer } from '../state/driveSlice';
import { type DriveState, initialDriveState } from '../state/driveState';
import { aGroup, aReceipt, aScan } from '../testing/duplicatesRecords';
import { buildDuplicatesReview, duplicateTrashItems } from './duplicatesReview';
import type { DuplicateScan } from './duplicatesSchemas';

type Action = ReturnType<(typeof driveActions)[keyof typeof driveActions]>;

const account = '';
const { duplicateTicked, duplicateKept, duplicatesScanLoaded } = driveActions;
const tick = (id: string, ticked = true) => duplicateTicked({ id, ticked });

/**
 * Starts from a fresh state on each call, so tests share nothing. The extra actions run in the
 * given order after the scan is loaded.
 */
function toolAfter(scan: DuplicateScan, ...actions: Action[]): DriveState {
  const folder = { driveId: '1', parentId: null, name: '' };
  const opened = driveActions.duplicatesOpened({ ...folder, kept: false });
  return [opened, duplicatesScanLoaded({ account, scan }), ...actions].reduce(driveReducer, initialDriveState());
}

/**
 * Symbols behind the ID of a file: "=" for the copy to keep, "!" for a file that must stay because all others of its
 * group are ticked, "~" for a file that is being moved. A ticked file gets a "+".
 */
const marks = { keep: '=', last: '!', sending: '~' };
/**
 * Groups come in the order of the sections, with identical files first, not in the order of the
 * scan. An ID without a symbol is a file that is free to be ticked.
 */
const rowsOf = ({ duplicates }: DriveState) =>
  buildDuplicatesReview(duplicates)
    .sections.flatMap(({ groups }) => groups)
    .map(({ rows }) =>
      rows.map(({ id, ticked, locked }) => id + (ticked ? '+' : locked ? marks[locked] : '')).join(' '),
    );
const itemsOf = ({ duplicates }: DriveState) => duplicateTrashItems(buildDuplicatesReview(duplicates));

const suggested = aGroup('identical', {
  a: { suggested: 'keep' },
  b: { suggested: 'trash' },
  c: { suggested: 'trash' },
});

it('ticks all copies of a file except one, and lets the user choose which copy to keep', () => {
  expect(rowsOf(toolAfter(aScan(suggested)))).toEqual(['a= b+ c+']);
  expect(rowsOf(toolAfter(aScan(suggested), tick('b', false)))).toEqual(['a= b c+']);
  // The server suggests keeping a, but a still gets ticked once the user keeps b, because
  // `isExtraCopy` accepts both suggestions.
  expect(rowsOf(toolAfter(aScan(suggested), duplicateKept({ key: 'identical', id: 'b' })))).toEqual(['a+ b= c+']);
  expect(rowsOf(toolAfter(aScan(suggested), tick('a')))).toEqual(['a= b+ c+']);
});

// Each case breaks one condition of `isExtraCopy`. As b then stays free along with a, neither is
// marked as the last one.
it.each([{ share_count: 1 }, { shared_link_count: 1 }, { in_scope: false }])(
  'does not tick a copy by default if it is shared or outside the scanned folder: %o',
  (more) => {
    const group = aGroup('identical', { a: { suggested: 'keep' }, b: { suggested: 'trash', ...more } });
    expect(rowsOf(toolAfter(aScan(group)))).toEqual(['a= b']);
  },
);

// In each case a comes first and would win a tie, so b must win by `byWorth`. Sharing is compared
// before age: in the first case b has no date, which counts as the latest, and is still kept.
it.each([
  ['the copy that is shared with other people', { a: {}, b: { share_count: 1, created_at: null } }],
  [
    'the copy in a folder instead of the one at the top level',
    { a: { created_at: '2020-01-01' }, b: { parent_id: '5' } },
  ],
  [
    'the older copy instead of one without a valid date',
    { a: { created_at: 'never' }, b: { created_at: '2024-01-01' } },
  ],
])('when the server does not suggest which copy to keep, keeps %s', (_what, files) => {
  expect(rowsOf(toolAfter(aScan(aGroup('identical', files))))).toEqual(['a b=']);
});

it('doesn’t let the user tick all files of a group of duplicates', () => {
  const scan = aScan(aGroup('similar', { a: {}, b: {}, c: {} }));
  expect(rowsOf(toolAfter(scan))).toEqual(['a b c']);
  const allButOne = toolAfter(scan, tick('a'), tick('b'), tick('c'));
  // The tick of c leaves no trace in the state. If it did, the review would untick the first file
  // instead and show "a! b+ c+".
  expect(rowsOf(allButOne)).toEqual(['a+ b+ c!']);
  // If the file that had to stay was deleted elsewhere, another file of the group must stay instead.
  const receipt = aReceipt({ trashed: [{ id: 'c' }] });
  const left = driveReducer(allButOne, driveActions.duplicatesReceiptLoaded({ account, receipt }));
  // Without c, the ticks of a and b cover the whole group, so `fatesOf` takes away the first one.
  expect(rowsOf(left)).toEqual(['a! b+']);
});

it('shows a ticked file as ticked in all its groups, but moves it only once', () => {
  const scan = aScan(suggested, aGroup('similar', { a: {}, b: {}, d: {} }));
  // The tick of a has no effect in the second group either, because a is kept in the first.
  const state = toolAfter(scan, tick('d'), tick('a'));
  expect(rowsOf(state)).toEqual(['a= b+ c+', 'a= b+ d+']);
  expect(buildDuplicatesReview(state.duplicates)).toMatchObject({ moveCount: 3, moveBytes: 30 });
  expect(itemsOf(state)).toEqual([
    { id: 'b', group_key: 'identical' },
    { id: 'c', group_key: 'identical' },
    { id: 'd', group_key: 'similar' },
  ]);
});

it('if the server stores several copies only once, counts their bytes as freed only when all of them are ticked', () => {
  const shared = { stored_bytes_shared: true };
  const scan = aScan(aGroup('similar', { a: { ...shared, byte_size: 4 }, b: { ...shared, byte_size: 7 }, c: {} }));
  const bytes = (...actions: Action[]) => buildDuplicatesReview(toolAfter(scan, ...actions).duplicates).moveBytes;
  // With only a ticked, b still needs the stored bytes, so nothing is freed. With both ticked, the
  // larger size counts once: 7, not 4 + 7 = 11.
  expect([bytes(tick('a')), bytes(tick('a'), tick('b'))]).toEqual([0, 7]);
});

it('lets the user move at most a thousand files at once', () => {
  // One of the 1002 files is kept, which leaves 1001 ticked, just one above the limit.
  const files = Object.fromEntries(Array.from({ length: 1002 }, (_, at) => [`f${at}`, { suggested: 'trash' }]));
  const { moveCount, tooMany, canMove } = buildDuplicatesReview(
    toolAfter(aScan(aGroup('identical', files))).duplicates,
  );
  expect({ moveCount, tooMany, canMove }).toEqual({ moveCount: 1001, tooMany: true, canMove: false });
});

it('a running scan for duplicates adds groups without changing those that are shown, and a new scan clears the ticks', () => {
  // The identical group returns with two files instead of three, and after the new group. The
  // shown group must keep its three files and its place.
  const more = aScan(aGroup('similar', { x: {}, y: {} }), aGroup('identical', { a: {}, b: {} }));
  const grown = toolAfter(aScan(suggested), tick('b', false), duplicatesScanLoaded({ account, scan: more }));
  expect(grown.duplicates.scan?.groups.map(({ key, files }) => [key, files.length])).toEqual([
    ['identical', 3],
    ['similar', 2],
  ]);
  expect(grown.duplicates.ticks).toEqual({ b: false });
  // Only the scan's ID differs here, and that is enough to drop the ticks.
  const other = driveReducer(grown, duplicatesScanLoaded({ account, scan: { ...more, id: 'another' } }));
  expect(other.duplicates.ticks).toEqual({});
});

it('after the server has skipped a shared copy, the user confirms its removal by ticking it again', () => {
  const skipped = [{ id: 'b', reason: 'shared_not_confirmed' }];
  const finished = driveActions.duplicatesTrashFinished({ account, mine: true, receipt: aReceipt({ skipped }) });
  const state = toolAfter(
    aScan(aGroup('identical', { a: { suggested: 'keep' }, b: { suggested: 'trash' } })),
    finished,
  );
  // The server's suggestion would tick b by default, but after the skip it must wait for the user.
  expect(rowsOf(state)).toEqual(['a= b']);
  // The skip reason alone makes the row count as shared, which adds `confirm_shared` to the item.
  expect(itemsOf(driveReducer(state, tick('b')))).toEqual([{ id: 'b', group_key: 'identical', confirm_shared: true }]);
});

it('remembers the last fifty uploads that duplicate a file in the drive', () => {
  const found = (at: number) =>
    driveActions.uploadCopyFound({
      account,
      copy: { itemId: `u${at}`, driveId: '1', name: '', match: { id: `m${at}`, name: '', parentId: null, path: '' } },
    });
  const all = Array.from({ length: 51 }, (_, at) => found(at));
  // Adding u50 pushes out u0. Finding u1 again moves it to the end instead of adding a second
  // entry, so the list runs from u2 to u50 and then u1.
  const { uploads } = toolAfter(aScan(), ...all, found(1)).duplicates;
  expect([uploads.length, uploads[0]?.itemId, uploads.at(-1)?.itemId]).toEqual([50, 'u2', 'u1']);
});
