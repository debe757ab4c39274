/*
 * Sends actions through the drive reducer and checks the review that is built from the resulting
 * state, so reducers and review are tested together. All tests share one `state` variable, which
 * `run` replaces after each action and `review` reads afresh. Before each test a folder is opened
 * and a proposal loaded, in that order, because the reducer ignores a proposal while no folder is
 * open.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { driveActions, driveReducer } from '../state/driveSlice';
import { initialDriveState } from '../state/driveState';
import { buildTidyReview, tidyApplyGroups } from './tidyReview';
import { tidyProposalSchema, tidyReceiptSchema } from './tidySchemas';
import type { TidyTarget } from './tidyState';

const { tidyOpened, tidyProposalLoaded, tidyRetargeted, tidyTicked, tidyRenamed, tidyAccessLoaded } = driveActions;
const account = '';
const item = (id: string, gains = 0) => ({ id, name: `File ${id}`, access: { gains, loses: 0 } });
const group = (key: string, destination: object, ids: string[]) => ({
  key,
  destination,
  items: ids.map((id) => item(id)),
});
const newFolder = group('trip', { kind: 'new', name: 'Trip' }, ['1', '2']);
/**
 * The spread supplies only file 3, so `items` is replaced to add file 4. Its two gains make the
 * move an access change, which leaves it unticked by default.
 */
const bills = {
  ...group('bills', { kind: 'existing', id: 'b', name: 'Bills' }, ['3']),
  items: [item('3'), item('4', 2)],
};
/**
 * `changes` replaces whole top-level fields: passing `groups` drops all three default groups. The
 * group "lost" has no folder ID, so its file 5 is listed among the files that stay.
 */
const proposal = (changes: object = {}) =>
  tidyProposalSchema.parse({
    id: 'p',
    status: 'ready',
    drive_id: 1,
    total: 6,
    scanned: 6,
    groups: [newFolder, bills, group('lost', { kind: 'existing', name: 'No id' }, ['5'])],
    left: [{ id: '6', name: 'File 6', why: 'unreadable' }],
    ...changes,
  });

let state = initialDriveState();
const run = (action: Parameters<typeof driveReducer>[1]) => {
  state = driveReducer(state, action);
};
const load = (changes?: object) => run(tidyProposalLoaded({ account, proposal: proposal(changes) }));
const send = (id: string, target: TidyTarget | null) => run(tidyRetargeted({ id, target }));
const review = (names: string[] = []) => buildTidyReview(state.tidy, names);
/** Lists the files of each group. A star marks those that would be moved. */
const shown = () => [
  ...review().groups.map(
    ({ key, rows }) => `${key}: ${rows.map(({ id, ticked }) => (ticked ? `${id}*` : id)).join(' ')}`,
  ),
  `left: ${review()
    .left.map(({ id }) => id)
    .join(' ')}`,
];
const folder = (id: string): TidyTarget => ({ kind: 'folder', id, name: `Folder ${id}`, path: 'Work' });

beforeEach(() => {
  state = initialDriveState();
  run(tidyOpened({ driveId: '1', parentId: 'top', name: 'Inbox', fileCount: 6 }));
  load();
});

it('lists existing folders first, and does not tick files if the move would change who can open them', () => {
  expect(shown()).toEqual(['bills: 3* 4', 'trip: 1* 2*', 'left: 5 6']);
  expect(tidyApplyGroups(review(), 'top')).toEqual([
    { destination: { kind: 'existing', id: 'b' }, items: [{ id: '3' }] },
    { destination: { kind: 'new', name: 'Trip', parent_id: 'top' }, items: [{ id: '1' }, { id: '2' }] },
  ]);
  // An explicit tick overrides the default, and the request must then confirm the access change.
  run(tidyTicked({ id: '4', ticked: true }));
  expect(tidyApplyGroups(review(), 'top')[0]?.items[1]).toEqual({ id: '4', confirm_access: true });
});

it('keeps the user’s changes when new groups are added to the proposal, but discards them when the server sends another proposal', () => {
  run(tidyTicked({ id: '3', ticked: false }));
  // The new group also contains file 3, which the user already sees in another group.
  const art = group('art', { kind: 'existing', id: 'a' }, ['3', '7']);
  // "bills" arrives empty and "trip" is absent, yet both keep their files, because groups already
  // held under the same proposal ID win. Only "art" is added.
  load({ status: 'preparing', groups: [{ ...bills, items: [] }, art] });
  expect(shown()).toEqual(['bills: 3 4', 'trip: 1* 2*', 'art: 7*', 'left: 5 6']);
  // Files 1, 2 and 7 are ticked, but nothing can be moved while the status is "preparing".
  expect([review().moveCount, review().canMove]).toEqual([3, false]);
  load({ id: 'q' });
  expect(shown()).toEqual(['bills: 3* 4', 'trip: 1* 2*', 'left: 5 6']);
});

describe('file for which the user chooses another folder', () => {
  it('after the user has chosen another folder for a file, ticks the file only when it is known who could open it there', () => {
    send('1', folder('x'));
    expect(shown()).toEqual(['bills: 3* 4', 'trip: 2*', 'folder:x: 1', 'left: 5 6']);
    const loadAccess = (key: string, gains: number) =>
      run(tidyAccessLoaded({ account, key, ids: ['1'], rows: [{ item_id: '1', gains, loses: 0, capped: false }] }));
    // File 1 now waits for a check with the key "folder:x", so an answer for "bills" must not
    // settle it.
    loadAccess('bills', 0);
    expect(review().groups.at(-1)?.rows[0]?.access.status).toBe('checking');
    loadAccess('folder:x', 0);
    expect(shown()[2]).toBe('folder:x: 1*');
    // A null target returns the file to its home group. The key "folder:x" stays in `order`, but a
    // key without rows is not listed.
    send('1', null);
    expect(shown()).toEqual(['bills: 3* 4', 'trip: 1* 2*', 'left: 5 6']);
    expect([state.tidy.edits, state.tidy.access]).toEqual([{}, {}]);
  });

  // In the first case, file 1 comes before 3 because rows follow the order of the proposal, where
  // "trip" is first. It is unticked because its access check is still running.
  it.each<[string, TidyTarget, string[]]>([
    ['a folder that is also proposed', folder('b'), ['bills: 1 3* 4', 'trip: 2*', 'left: 5 6']],
    ['the tidied folder itself', folder('top'), ['bills: 3* 4', 'trip: 2*', 'left: 1 5 6']],
    ['a group that doesn’t exist', { kind: 'group', key: 'lost' }, ['bills: 3* 4', 'trip: 1* 2*', 'left: 5 6']],
  ])('lists a file in the right group after the user has chosen %s for it', (_case, target, expected) => {
    send('1', target);
    expect(shown()).toEqual(expected);
  });

  it('when the user moves a file to a folder that does not exist yet, ticks the file at once, without checking who could open it there', () => {
    send('6', { kind: 'group', key: 'trip' });
    expect(shown()).toEqual(['bills: 3* 4', 'trip: 1* 2* 6*', 'left: 5']);
  });
});

it('rejects a new folder without a name, or with the name of an existing folder', () => {
  expect(review(['TRIP ']).groups[1]?.nameError).toBe('taken');
  expect(review(['TRIP ']).canMove).toBe(false);
  run(tidyRenamed({ key: 'trip', name: ' ' }));
  expect([review().groups[1]?.nameError, review().canMove]).toEqual(['empty', false]);
  // The name is still empty, but a name error blocks the move only if its group has ticked files.
  // File 3 remains to be moved.
  for (const id of ['1', '2']) run(tidyTicked({ id, ticked: false }));
  expect(review().canMove).toBe(true);
});

it('keeps the proposal for the open folder when files from another folder have just been moved', () => {
  run(driveActions.tidyApplyStarted('r'));
  // Opening another folder resets `applying` and the request ID, so the receipt for "p" arrives
  // while request "s" for "q" is running. The receipt is stored, but that request must stay
  // untouched.
  run(tidyOpened({ driveId: '1', parentId: 'other', name: 'Other', fileCount: 1 }));
  load({ id: 'q' });
  run(driveActions.tidyApplyStarted('s'));
  const receipt = tidyReceiptSchema.parse({ id: 9, proposal_id: 'p', status: 'done', skipped: [] });
  run(driveActions.tidyApplyFinished({ account, receipt }));
  expect(state.tidy).toMatchObject({
    applying: true,
    requestId: 's',
    folder: { parentId: 'other' },
    receipt: { id: '9' },
  });
});
