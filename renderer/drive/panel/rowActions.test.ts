// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { openDriveCollectionAsync } from '../browsing/driveNavigation';
import { openDriveLinkAsync } from '../browsing/openDriveLinkAsync';
import { driveNative } from '../native/driveNative';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import type { DriveItem } from '../state/driveState';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, slowResponse } from '../testing/testDrive';
import { aDrive, aDriveItem, aDrivePage } from '../testing/testRecords';
import type { DriveActionId } from './driveItemActions';
import type { PendingDrop } from './drivePanelModel';
import { openInitialFolderAsync } from './openInitialFolderAsync';
import { runRowAction } from './runRowAction';
import { pendingDropsOf } from './useDriveDrops';

const { dispatch, getState } = store;
const drive = () => getState().drive;
let server: ReturnType<typeof driveServer>;
/** The item that the mocked server returns. */
let fresh: DriveItem;

/**
 * Runs the action as from the menu of a row. `item` overrides the listed copy, which may differ
 * from `fresh`, the copy on the server.
 */
const run = (action: DriveActionId, item: Partial<DriveItem> = {}, isWanted = () => true) =>
  dispatch(runRowAction(aDriveItem('1', item), action, true, isWanted));

beforeEach(() => {
  // `menuButtonOf` and `returnFocus` build selectors with `CSS.escape`, which jsdom lacks. The
  // plain IDs used here need no escaping, so `String` is enough.
  vi.stubGlobal('CSS', { escape: String });
  openTestDrive();
  fresh = aDriveItem('1', { name: 'As it is now' });
  server = driveServer({
    'get /drives/1/items/1': () => ({ item: fresh }),
    'get /drives/1/items': () => aDrivePage([aDriveItem('1')]),
    'get /my_drive': () => ({ drive: aDrive('1', { kind: 'personal' }) }),
    'get /drives': () => ({ drives: [], pagination: { page: 1, total_pages: 1, total_count: 0 } }),
  });
});
afterEach(() => vi.restoreAllMocks());

it('opens the rename dialog at once, and updates the item in it when the server responds', async () => {
  const slow = slowResponse();
  server.handlers['get /drives/1/items/1'] = () => slow.promise;
  await run('rename', { name: 'As listed' });
  // `run` has already finished although the response is still pending, because `runRowAction`
  // starts `checkDialogItem` without awaiting it. The item is put in the details pane without
  // showing the pane.
  expect([drive().dialog, drive().detail?.name, drive().detailVisible]).toEqual(['rename', 'As listed', false]);
  slow.resolve({ item: fresh });
  await vi.waitFor(() => expect(drive().detail?.name).toBe('As it is now'));
});

it('closes the dialog of an action that is no longer allowed, but not a dialog that the user has opened since then', async () => {
  const slow = slowResponse();
  server.handlers['get /drives/1/items/1'] = () => slow.promise;
  await run('rename');
  // This replaces the rename dialog before the refusal arrives, so the check must drop its result:
  // no dialog is closed and no error is shown.
  dispatch(driveActions.dialogChanged('newFolder'));
  slow.resolve({ item: { ...fresh, role: 'viewer' } });
  // `waitFor` would prove nothing here, because the expected state already holds before the
  // response has been handled.
  await settle();
  expect([drive().dialog, drive().actionError]).toEqual(['newFolder', null]);
  const isClosed = () =>
    expect([drive().dialog, drive().actionError]).toEqual([null, 'This action is no longer available.']);
  // The handler still returns the same promise, now resolved with the viewer role, so this check
  // is refused without further delay.
  await run('move');
  await vi.waitFor(isClosed);
  // The item was deleted, so its dialog must close.
  delete server.handlers['get /drives/1/items/1'];
  // The request now fails, which takes the `catch` branch of `checkDialogItem`. There, only an
  // error with `isGone` set closes the dialog.
  await run('copy');
  await vi.waitFor(isClosed);
});

// The two actions notice the deletion in different places: "rename" in `checkDialogItem` after its
// dialog has opened, "download" in `runRowAction` before the command starts.
it.each<DriveActionId>(['rename', 'download'])(
  'removes a file that a colleague has deleted on "%s"',
  async (action) => {
    const listed = () => selectDrivePage(drive())?.items.length;
    await dispatch(openInitialFolderAsync());
    expect(listed()).toBe(1);
    // The handler reads `fresh` at each request, so assigning it here changes the next response.
    // The listed copy passed by `run` stays undeleted.
    fresh = { ...fresh, deleted_at: '2027-01-01T10:00:00Z' };
    server.handlers['get /drives/1/items'] = () => aDrivePage([]);
    await run(action);
    // For "rename", the list is reloaded after `run` has finished, so the result has to be waited
    // for.
    await vi.waitFor(() => expect(listed()).toBe(0));
    expect(drive().actionError).toBe('This action is no longer available.');
  },
);

// The first case changes `view`, the second only `detailRequest`. `runRowAction` compares both for
// the link, but for a download it compares nothing except the account.
it.each<[string, () => void]>([
  ['opened another view', () => dispatch(driveActions.viewChanged('transfers'))],
  ['opened another item', () => dispatch(driveActions.detailStarted({ item: aDriveItem('2'), requestId: 'x' }))],
])('downloads a file, but copies no link, if the user has %s before the server responds', async (_what, change) => {
  const write = vi.spyOn(platform.clipboard, 'writeText');
  const slow = slowResponse();
  server.handlers['get /drives/1/items/1'] = () => slow.promise;
  // Both actions must start before `change` is called, because each remembers the state at its
  // start and compares it with the state after the response.
  const running = [run('download'), run('copy_link')];
  change();
  slow.resolve({ item: { ...fresh, url: 'https://acme.example/f/1' } });
  await Promise.all(running);
  expect(server.asked).toContain('get /drives/1/items/1/download');
  expect(write).not.toHaveBeenCalled();
});

it('loads a file that the user edits from the details pane first, because this renews an expired session', async () => {
  fresh = aDriveItem('1', { name: 'a.txt' });
  // The mock writes to the same list as the server, so a single assertion can check the order of
  // the request and the call to the host.
  vi.spyOn(driveNative, 'edit').mockImplementation(async () => {
    server.asked.push('edit');
    return null;
  });
  // The third argument is false, as the action comes from the details pane and not from a row.
  // Other actions would then skip the request, but `edit_local` still makes it.
  await dispatch(runRowAction(fresh, 'edit_local', false, () => true));
  expect(server.asked).toEqual(['get /drives/1/items/1', 'edit']);
});

it('copies the link to an item even when offline, if the link is already known', async () => {
  const write = vi.spyOn(platform.clipboard, 'writeText').mockResolvedValue(undefined as never);
  dispatch(navigationSliceActions.setOnlineStatus(false));
  await run('copy_link', { url: 'https://acme.example/f/1' });
  expect(write).toHaveBeenCalledWith('https://acme.example/f/1');
  // With a known `url`, `isKnown` is true, so the listed item is used as it is and nothing is
  // requested.
  expect(server.asked).toEqual([]);
});

it('opens the user’s own drive first, unless a link is opening something else', async () => {
  const slow = slowResponse();
  fresh = aDriveItem('1', { kind: 'folder', name: 'Linked' });
  server.handlers['get /drives/1/items/1'] = () => slow.promise;
  const link = dispatch(openDriveLinkAsync('1', '1'));
  const first = dispatch(openInitialFolderAsync());
  // Once `myDriveId` is set, the user's own drive has loaded while the link is still pending.
  // Resolving the link earlier would not show that `openInitialFolderAsync` waits for it.
  await vi.waitFor(() => expect(drive().myDriveId).toBe('1'));
  slow.resolve({ item: fresh });
  await Promise.all([link, first]);
  // The empty `past` shows that the user's own drive was not opened briefly before the linked
  // folder.
  expect([drive().crumbs.map(({ name }) => name), drive().past]).toEqual([['Linked'], []]);

  // Starts again without a link, so the root of the user's own drive is opened this time.
  openTestDrive();
  await dispatch(openInitialFolderAsync());
  expect(drive().location).toMatchObject({ kind: 'folder', driveId: '1', parentId: null });
});

it('lists the trash as soon as the user’s own drive is loaded, if the trash was opened before', async () => {
  openTestDrive();
  await dispatch(openDriveCollectionAsync('trash'));
  expect(drive().location).toMatchObject({ kind: 'trash', driveId: '' });
  // Opens the trash a second time instead of the drive's root folder, now with the ID of the
  // loaded drive.
  await dispatch(openInitialFolderAsync());
  expect(drive().location).toMatchObject({ kind: 'trash', driveId: '1' });
});

it('still shows the transfers after the user’s own drive is loaded, if the user has opened them before', async () => {
  openTestDrive();
  dispatch(driveActions.viewChanged('transfers'));
  await dispatch(openInitialFolderAsync());
  // The folder is opened behind the transfers: the location moves to drive 1, while the view that
  // was open before is restored.
  expect([drive().view, drive().location.driveId]).toEqual(['transfers', '1']);
});

it('shows a placeholder for a dropped file until the host reports its upload', () => {
  const row = { relativePath: 'a', loaded: 0, status: 'queued', error: null, driveId: '1', parentId: null } as const;
  const previousIds = ['old'];
  const drop = (name: string): PendingDrop => ({ ...row, id: name, name, size: 5, previousIds });
  const drops = [drop('a'), drop('b'), drop('c')];
  const transfers = [
    { ...row, id: 'old', name: 'a', size: 5 },
    { ...row, id: 'new', name: 'b', size: 5 },
    { ...row, id: 'newer', name: 'c', size: 5, parentId: '9' },
  ];
  // The placeholder of "a" stays, because the only upload with that name is "old", which is listed
  // in `previousIds`. The one of "b" goes, because "new" matches it. The one of "c" stays, because
  // "newer" went to the parent folder 9 and not to null.
  expect(pendingDropsOf(drops, transfers).map(({ id }) => id)).toEqual(['a', 'c']);
});
