// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { serverMarked } from '../../server/connectivity/commonSlice';
import { driveActions } from '../state/driveSlice';
import type { DriveItem } from '../state/driveState';
import { driveServer } from '../testing/driveServer';
import { openTestDrive } from '../testing/testDrive';
import { aDrive, aDriveItem, aDrivePage } from '../testing/testRecords';
import type { DrivePanelModel } from './drivePanelModel';
import { useDrivePanelController } from './useDrivePanelController';

/**
 * Reads the store again on each call, so a check after `act` sees the new state.
 */
const drive = () => store.getState().drive;
let model: DrivePanelModel;
let server: ReturnType<typeof driveServer>;

/**
 * Runs the hook and puts its newest model into `model` on each render. Tests must therefore read
 * `model` again after a change instead of keeping an old one. The button and the heading are only
 * focus targets for the preview test.
 */
function Panel() {
  model = useDrivePanelController();
  return (
    <>
      <button type="button" id="opener" />
      <h2 id="drive-details-heading" tabIndex={-1}>
        Details
      </h2>
    </>
  );
}

/**
 * Only '1' and '4' can be previewed: '2' refuses it, 'f' is a folder and the scan of '3' is
 * pending. The order matters for stepping.
 */
const items = [
  aDriveItem('1'),
  aDriveItem('2', { can_preview: false }),
  aDriveItem('f', { kind: 'folder' }),
  aDriveItem('3', { scan_status: 'pending' }),
  aDriveItem('4'),
];
const item = (id: string) => items.find((other) => other.id === id) as DriveItem;

beforeEach(async () => {
  // jsdom has no `CSS.escape`, so this replacement hands the text back unchanged.
  vi.stubGlobal('CSS', { escape: (text: string) => text });
  // Answers are looked up by method and path. Tests replace single entries in `server.handlers` to
  // change what the next request gets.
  server = driveServer({
    'get /my_drive': () => ({ drive: aDrive('1', { kind: 'personal', role: 'manager' }) }),
    'get /drives': () => ({ drives: [], pagination: { page: 1, total_pages: 1, total_count: 0 } }),
    'get /drives/1/items': () => aDrivePage(items),
  });
  // The preview text is the item's name, so a check of the text tells which file is open.
  for (const each of items) {
    server.handlers[`get /drives/1/items/${each.id}`] = () => ({ item: each });
    server.handlers[`get /drives/1/items/${each.id}/preview`] = () => ({ preview: { kind: 'text', text: each.name } });
  }
  openTestDrive();
  await pageForTest()(<Panel />);
  // Each test starts with a loaded folder, so its own requests don't mix with those of the first
  // listing.
  await vi.waitFor(() => expect(model.page?.items.length).toBe(items.length));
});
afterEach(() => vi.restoreAllMocks());

it('steps through the files that have a preview, and returns the keyboard focus when the preview is closed', async () => {
  const opener = document.getElementById('opener');
  opener?.focus();
  await act(() => model.openPreview(item('1')));
  expect(drive().preview?.text).toBe('File 1');
  expect(model.previewFiles.map(({ id }) => id)).toEqual(['1', '4']);
  // '1' is the first file with a preview, so a step back leaves it open.
  await act(async () => model.stepPreview(-1));
  expect(drive().detail?.id).toBe('1');
  // One step forward skips '2', 'f' and '3' and lands on '4'.
  await act(async () => model.stepPreview(1));
  await vi.waitFor(() => expect(drive().preview?.text).toBe('File 4'));

  // The focus is moved away first, so the next check proves that closing the preview brings it
  // back to the opener.
  document.getElementById('drive-details-heading')?.focus();
  await act(async () => model.closePreview());
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
  expect([drive().previewOpen, drive().detailVisible]).toEqual([false, true]);
});

it('repeats failed requests when the server is reachable again', async () => {
  const isDown = async (down: boolean) => act(async () => store.dispatch(serverMarked({ isDown: down })));
  const { handlers } = server;
  const fails = () => Promise.reject(new Error('No answer'));
  // The outage is marked before the request fails, because the change back to reachable is what
  // starts the repetition. The test never calls `refresh` a second time.
  await isDown(true);
  server.handlers['get /drives/1/items'] = fails;
  await act(() => model.refresh());
  expect(drive().error).toBe('Could not reach Drive. Please try again.');
  // The shorter listing of two items shows that the page comes from the repeated request and not
  // from the first load.
  server.handlers['get /drives/1/items'] = () => aDrivePage(items.slice(0, 2));
  await isDown(false);
  await vi.waitFor(() => expect([drive().error, model.page?.items.length]).toEqual([null, 2]));

  // The drive was opened during an outage, so even its first requests have failed. They must be repeated.
  const { 'get /my_drive': own = fails } = handlers;
  // The working answer is kept in `own` and put back before the outage ends, since the repeated
  // request is sent as soon as the server counts as reachable.
  handlers['get /my_drive'] = fails;
  await act(async () => openTestDrive());
  await vi.waitFor(() => expect(drive().actionError).toBe('Could not reach Drive. Please try again.'));
  await isDown(true);
  handlers['get /my_drive'] = own;
  await isDown(false);
  // The listing still has two items, because the handler set in the first half stays in place.
  await vi.waitFor(() => expect([drive().actionError, model.page?.items.length]).toEqual([null, 2]));
});

it('shows new rights after "Refresh": another shared drive, and uploads to the open folder', async () => {
  const folder = { ...item('f'), role: 'viewer' };
  await act(() => model.folder(folder));
  expect(model.canUpload).toBe(false);
  // The refresh asks for the open folder by its id, and the new role in this answer is what turns
  // `canUpload` to true.
  server.handlers['get /drives/1/items/f'] = () => ({ item: { ...folder, role: 'editor' } });
  server.handlers['get /drives'] = () => ({
    drives: [aDrive('new')],
    pagination: { page: 1, total_pages: 1, total_count: 1 },
  });
  await act(() => model.refresh());
  // The shared drive is new, while the user's own drive '1' stays in the list.
  expect([model.canUpload, model.state.drives.map(({ id }) => id)]).toEqual([true, ['new', '1']]);
});

it('loads the list of drives again after a failed request, even if the user has opened another list', async () => {
  let requests = 0;
  server.handlers['get /drives'] = () => {
    requests += 1;
    // Requests 1 and 2 fail, and the list arrives from the third on.
    if (requests < 3) return Promise.reject(new Error('No answer'));
    return { drives: [aDrive('2')], pagination: { page: 1, total_pages: 1, total_count: 1 } };
  };
  server.handlers['get /shared'] = () => aDrivePage([]);
  await act(async () => {
    openTestDrive();
    await model.collection('shared');
  });
  // The user's own drive has loaded although the shared ones failed, so one failure doesn't hold
  // up the other.
  await vi.waitFor(() => expect([drive().actionError, drive().myDriveId]).toEqual([expect.any(String), '1']));
  await act(() => model.refresh());
  await vi.waitFor(() =>
    expect(
      drive()
        .drives.map(({ id }) => id)
        .toSorted(),
    ).toEqual(['1', '2']),
  );
  // The drives are loaded again without taking the user away from the "shared" list.
  expect([drive().actionError, drive().location.kind]).toEqual([null, 'shared']);
});

it('tells users only once that they have no drive of their own, and lets them open other lists', async () => {
  let asked = 0;
  server.handlers['get /my_drive'] = () => {
    asked += 1;
    // This rejection carries a message from the server, which is shown as it stands. A plain
    // `Error`, as in the other tests, gives the general text "Could not reach Drive".
    return Promise.reject({ status: 404, error: { code: 'not_found', message: 'You have no drive.' } });
  };
  for (const kind of ['shared', 'recent']) server.handlers[`get /${kind}`] = () => aDrivePage([]);
  await act(async () => openTestDrive());
  await vi.waitFor(() => expect(drive().actionError).toBe('You have no drive.'));
  // How often the drive was requested while opening doesn't matter here, only that the two lists
  // add no request.
  const before = asked;
  await act(() => model.collection('shared'));
  await act(() => model.collection('recent'));
  expect([asked, drive().actionError]).toEqual([before, null]);
});

it('reloading the listing clears only loading errors, but starting a download clears any error', async () => {
  // Kept so that the item can be loaded again in the second half of the test.
  const { 'get /drives/1/items/1': handler } = server.handlers;
  server.handlers['get /drives/1/items/1'] = () => Promise.reject(new Error('No answer'));
  await act(() => model.act(item('1'), 'copy_link', true));
  expect(drive().actionError).toBe('Could not reach Drive. Please try again.');
  await act(() => model.refresh());
  expect(drive().actionError).toBeNull();

  Object.assign(server.handlers, { 'get /drives/1/items/1': handler });
  // This error comes from no request, so a refresh must leave it for the user to read. Only the
  // download removes it.
  store.dispatch(driveActions.actionFailed('Taken.'));
  await act(() => model.refresh());
  expect(drive().actionError).toBe('Taken.');
  await act(() => model.download([item('1')]));
  expect(drive().actionError).toBeNull();
});

it('shows an error instead of the preview if the file has not passed the malware scan', async () => {
  await act(() => model.openPreview(item('3')));
  expect([drive().previewError, drive().preview]).toEqual(['This action is no longer available.', null]);
  // The refusal happens before any request, so the server is never asked for the preview.
  expect(server.asked).not.toContain('get /drives/1/items/3/preview');
});

it('accepts dropped files only in folders that the user may change', async () => {
  const folder = item('f');
  // The targets are the open folder, a folder in it, and the same folder with a role that can't
  // change it.
  const canDrop = () => [
    model.canDropInto(),
    model.canDropInto(folder),
    model.canDropInto({ ...folder, role: 'viewer' }),
  ];
  expect(canDrop()).toEqual([true, true, false]);
  expect(model.canDropInto({ ...folder, deleted_at: 'x' })).toBe(false);

  // The empty path stands for something dropped that isn't a file on disk. It can't be uploaded by
  // path.
  vi.spyOn(platform.webUtils, 'getPathsForFiles').mockImplementation((files) =>
    files.map(({ name }) => (name === 'text' ? '' : `/tmp/${name}`)),
  );
  // The call stays open until the test runs `finish`, so that the pending rows can be checked in
  // between.
  let finish = () => {};
  const invoke = vi.spyOn(platform.ipc, 'invoke').mockImplementation(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve;
      }),
  );
  const told = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  const files = ['a', 'text', 'b'].map((name) => new File(['x'], name));
  // The promise is kept and not awaited inside `act`, because `drop` ends only after `finish` has
  // run.
  let dropping = Promise.resolve();
  await act(async () => {
    dropping = model.drop(files, folder);
  });
  expect(invoke).toHaveBeenCalledWith('drive:drop', { driveId: '1', parentId: 'f', paths: ['/tmp/a', '/tmp/b'] });
  // The ids end in the position within the drop. 'text' had position 1 and was left out, so 0 and
  // 2 remain.
  expect(model.pendingDrops.map(({ id }) => id.slice(-2))).toEqual(['-0', '-2']);
  expect(told.mock.calls.map(([words]) => words)).toEqual([expect.stringContaining('Not uploaded: text.')]);
  await act(async () => {
    finish();
    await dropping;
  });
  expect(model.pendingDrops).toEqual([]);

  await act(async () => store.dispatch(navigationSliceActions.setOnlineStatus(false)));
  expect(canDrop()).toEqual([false, false, false]);
});

it('if somebody else has changed the edited file, shows their version, and keeps the dialog open until the upload succeeds', async () => {
  // The copy points to item '4' of drive '1', which the test server can answer, so the latest
  // version can be loaded.
  const copy: WorkingCopy = {
    id: 'c',
    driveId: '1',
    itemId: '4',
    name: 'Plan.odt',
    baseVersionId: 'v',
    changed: true,
    status: 'conflict',
    error: null,
  };
  await act(async () => {
    // The copy must be in the state before it is selected and the dialog opens, because the dialog
    // finds it through the selection.
    store.dispatch(driveActions.nativeChanged({ transfers: [], copies: [copy] }));
    model.selection(['c']);
    model.dialog('uploadVersion');
  });
  await vi.waitFor(() => expect(model.latestVersion?.id).toBe('4'));

  // Only the first call fails; the second attempt below succeeds with the same arguments.
  const invoke = vi.spyOn(platform.ipc, 'invoke').mockRejectedValueOnce(new Error('The account changed.'));
  await act(() => model.uploadVersion('c', 'My changes', true));
  expect([drive().dialog, drive().actionError]).toEqual(['uploadVersion', 'The account changed.']);
  invoke.mockResolvedValue(undefined);
  await act(() => model.uploadVersion('c', 'My changes', true));
  // A successful upload also drops the loaded version, so the next conflict starts without it.
  expect([drive().dialog, model.latestVersion]).toEqual([null, null]);
});
