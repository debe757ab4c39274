// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { isUserActionRecent } from '../../foundation/inputGuard/pointerActivity';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import * as toast from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { openFolderAsync } from '../browsing/driveNavigation';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import { changeDriveAccessAsync, loadDriveAccessAsync, searchDrivePeopleAsync } from './driveAccess';
import { runDriveActionAsync } from './driveFileActions';
import { downloadDriveFilesAsync, runNativeDriveAction } from './driveItemCommands';

/**
 * The tests use the app's real store, so state carries over from one test to the next unless the
 * setup replaces it.
 */
const { dispatch, getState } = store;
/**
 * A function and not a constant, because a snapshot of the state would not show later changes.
 */
const drive = () => getState().drive;
/**
 * Joins the kind and the text of each toast, oldest first, for example "success: Renamed to Plan."
 */
const toasts = () => vi.mocked(toast.showToast).mock.calls.map(([words, kind]) => `${kind}: ${words}`);
const ITEM = '/drives/1/items/5';
const onePage = { page: 1, total_pages: 1, total_count: 1 };

/**
 * `handlers` maps a method and path to an answer and can be changed in the middle of a test.
 * `asked` records the requests in order.
 */
let server: ReturnType<typeof driveServer>;

/**
 * Opens the top folder of drive 1 and puts file 5 in the details pane, which the actions on an
 * item need as their target.
 */
async function openItem(config = aDriveConfig()): Promise<void> {
  openTestDrive(config);
  await dispatch(openFolderAsync('1', null, 'My Drive'));
  dispatch(driveActions.detailStarted({ item: aDriveItem('5'), requestId: 'r' }));
  // Forgets the requests made by the setup, so that a test sees only those that it causes itself.
  server.asked.length = 0;
}

// The server must exist before `openItem`, which already loads the folder. The spy on toasts is
// set again each time, because restoring the mocks removes it.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  server = driveServer({ 'get /drives/1/items': () => aDrivePage([aDriveItem('5')]) });
  await openItem();
});

describe('changing a file', () => {
  it('after a rename, shows the new name at once, closes the dialog and shows a toast', async () => {
    server.handlers[`patch ${ITEM}`] = ({ name }) => ({ item: aDriveItem('5', { name: `${name}` }) });
    // Holds back the reload of the folder. The new name must therefore come from the answer to the
    // rename, not from a fresh list.
    const reading = slowResponse();
    server.handlers['get /drives/1/items'] = () => reading.promise;
    dispatch(driveActions.dialogChanged('rename'));
    const renaming = dispatch(runDriveActionAsync('rename', { name: 'Plan' }));
    await settle();
    expect(selectDrivePage(drive())?.items[0]?.name).toBe('Plan');
    expect([drive().detail?.name, drive().dialog, drive().busy]).toEqual(['Plan', null, false]);
    expect(toasts()).toEqual(['success: Renamed to Plan.']);
    reading.resolve(aDrivePage([]));
    // The action waits for the reload, so its promise can't resolve before `reading` does.
    expect(await renaming).toBe(true);
  });

  it('while a file is being changed, ignores a second change, and doesn’t close a dialog that the user opens meanwhile', async () => {
    const slow = slowResponse();
    server.handlers[`delete ${ITEM}`] = () => slow.promise;
    dispatch(driveActions.dialogChanged('trash'));
    const trashing = dispatch(runDriveActionAsync('trash'));
    // This request to the host resets `busy`, although the first change is still running. The second change must be
    // blocked nevertheless.
    await dispatch(runNativeDriveAction(async () => {}));
    // Refused by the lock in `beginDriveChange`, which stays held until the first request settles,
    // whatever `busy` says.
    expect(await dispatch(runDriveActionAsync('trash'))).toBe(false);
    // The new request ID and the new dialog differ from the snapshot that the first change took.
    // Its end must therefore leave both open, although file 5 really is in the trash.
    dispatch(driveActions.detailStarted({ item: aDriveItem('6'), requestId: 'other' }));
    dispatch(driveActions.dialogChanged('share'));
    slow.resolve({});
    expect(await trashing).toBe(true);
    expect([drive().detail?.id, drive().dialog]).toEqual(['6', 'share']);
    expect(server.asked.filter((name) => name.startsWith('delete'))).toHaveLength(1);
  });

  it('removes a file from the list as soon as it is in the trash, before the list has loaded again', async () => {
    server.handlers[`delete ${ITEM}`] = () => ({});
    // This reload never ends, so the action isn't awaited. The row can only disappear because the
    // action removes it from the list itself.
    server.handlers['get /drives/1/items'] = () => slowResponse().promise;
    void dispatch(runDriveActionAsync('trash'));
    await vi.waitFor(() => expect(selectDrivePage(drive())?.items).toEqual([]));
  });

  it('shows a new folder at once, but after a rename, the rows wait until the pointer rests', async () => {
    server.handlers['post /drives/1/items'] = () => ({ item: aDriveItem('8', { kind: 'folder' }) });
    await dispatch(runDriveActionAsync('newFolder', { name: 'Plans' }));
    // The reload after a new folder is recorded as a user action, and the one after a rename as an
    // automatic move. Creating a folder leaves file 5 in the details pane, so the rename below has
    // a target.
    expect(isUserActionRecent()).toBe(true);
    server.handlers[`patch ${ITEM}`] = () => ({ item: aDriveItem('5') });
    await dispatch(runDriveActionAsync('rename', { name: 'Plan' }));
    expect(isUserActionRecent()).toBe(false);
  });

  it('cancels the uploads to a folder that is moved to the trash, so that they don’t create it again', async () => {
    server.handlers[`delete ${ITEM}`] = () => ({});
    const invoke = vi.spyOn(platform.ipc, 'invoke').mockResolvedValue(undefined);
    // Builds an upload to drive 1 whose path also serves as its ID, so that the expected
    // cancellations can be read as paths. By default, it is queued and starts at the top of the
    // drive.
    const upload = (
      relativePath: string,
      parentId: string | null = null,
      status: TransferRow['status'] = 'queued',
    ) => ({
      id: relativePath,
      name: 'a',
      relativePath,
      parentId,
      status,
      driveId: '1',
      size: 1,
      loaded: 0,
      error: null,
    });
    // The trashed folder is "File 5" with ID 5. Three uploads go there: b.jpg and 2026/c.jpg by
    // their path, and d.jpg by its parent ID. The others must stay: a.jpg is complete, "File 50"
    // only begins with the same letters, and f.jpg belongs to a folder of the same name under
    // parent 9.
    const transfers = [
      upload('File 5/a.jpg', null, 'complete'),
      upload('File 5/b.jpg', null, 'uploading'),
      upload('File 5/2026/c.jpg'),
      upload('d.jpg', '5'),
      upload('File 50/e.jpg'),
      upload('File 5/f.jpg', '9'),
    ];
    dispatch(driveActions.nativeChanged({ transfers, copies: [] }));
    await dispatch(runDriveActionAsync('trash'));
    const cancelled = invoke.mock.calls.map(([channel, payload]) => [channel, payload]);
    // The order counts too: the uploads are cancelled in the reverse of their order in the list.
    expect(cancelled).toEqual(['d.jpg', 'File 5/2026/c.jpg', 'File 5/b.jpg'].map((id) => ['drive:cancel', { id }]));
    // After "Undo", the folder is not complete.
    server.handlers[`post ${ITEM}/restore`] = () => ({ item: aDriveItem('5') });
    // The third argument of the last toast holds its options, including the undo button. The click
    // returns no promise to wait for, hence `settle`.
    vi.mocked(toast.showToast).mock.lastCall?.[2]?.action?.onClick();
    await settle();
    // The three cancelled uploads are all named "a", so the name appears three times. The warning
    // comes after the toast about the restored folder.
    expect(toasts().at(-1)).toBe('warning: These files won’t finish uploading to Drive: a, a, a.');
  });

  it.each(['rename', 'move'] as const)(
    'refuses to %s a folder while it is uploaded, so that it isn’t split',
    async (action) => {
      const upload = { id: 'u', name: 'a', relativePath: 'File 5/a', parentId: null, driveId: '1' };
      // All bytes are sent, but `finishing` still counts as running, because the file is not in
      // the folder yet.
      const state = { status: 'finishing', size: 1, loaded: 1, error: null } as const;
      dispatch(driveActions.nativeChanged({ transfers: [{ ...upload, ...state }], copies: [] }));
      // The options suit both actions: a rename reads only `name`, and a move only the target.
      expect(await dispatch(runDriveActionAsync(action, { name: 'Plan', parentId: '9' }))).toBe(false);
      expect(drive().actionError).toBe('Uploads are still running.');
      // Neither a rename nor a move was sent. The single request is the reload that follows a
      // failed action.
      expect(server.asked).toEqual(['get /drives/1/items']);
    },
  );

  it('lets the user undo a move to the trash, but only once and only while online', async () => {
    server.handlers[`delete ${ITEM}`] = () => ({});
    server.handlers[`post ${ITEM}/restore`] = () => ({ item: aDriveItem('5') });
    await dispatch(runDriveActionAsync('trash'));
    expect(drive().detail).toBeNull();
    const [, , options] = vi.mocked(toast.showToast).mock.calls[0] ?? [];
    expect(options).toMatchObject({ autoClose: 10_000, action: { label: 'drive_undo' } });
    // The first click sets its flag before it waits for anything, so the second click returns at
    // once and only one restore request is sent.
    options?.action?.onClick();
    options?.action?.onClick();
    await settle();
    expect(server.asked.filter((name) => name.endsWith('restore'))).toHaveLength(1);
    expect(toasts()).toEqual(['success: Moved File 5 to Trash.', 'success: Restored File 5.']);

    // Trashing has closed the details pane, so the file must be opened again before it can be
    // trashed a second time.
    await openItem();
    await dispatch(runDriveActionAsync('trash'));
    dispatch(navigationSliceActions.setOnlineStatus(false));
    vi.mocked(toast.showToast).mock.lastCall?.[2]?.action?.onClick();
    await settle();
    expect(toasts().at(-1)).toBe('error: Reconnect to preview, download or change this file.');
  });

  it('shows the server’s warnings after a successful move', async () => {
    const warnings = ['Links end.', 'Ann loses access.'];
    server.handlers[`post ${ITEM}/move`] = () => ({ item: aDriveItem('5'), warnings });
    expect(await dispatch(runDriveActionAsync('move', { driveId: '2', parentId: '9' }))).toBe(true);
    // The warnings are joined with a space and shown where errors appear, although the move
    // succeeded and resolves to true. They are set after the reload.
    expect(drive().actionError).toBe('Links end. Ann loses access.');
  });

  it('shows why the server refused a change, and loads the list again, in case a colleague has changed it', async () => {
    // An answer with a status is a refusal by the server, not a lost response, so the request is
    // not repeated.
    server.handlers[`patch ${ITEM}`] = () =>
      Promise.reject({ error: { code: 'name_taken', message: 'Taken.' }, status: 409 });
    expect(await dispatch(runDriveActionAsync('rename', { name: 'a' }))).toBe(false);
    expect([drive().actionError, drive().busy]).toEqual(['Taken.', false]);
    expect(server.asked).toEqual([`patch ${ITEM}`, 'get /drives/1/items']);
    // With no item in the details pane, the action fails before any rename request is sent.
    dispatch(driveActions.closeDetails());
    await dispatch(runDriveActionAsync('rename', { name: 'a' }));
    expect(drive().actionError).toBe('Select a file first.');
  });
});

it('shows an error instead of an empty folder when none of its items can be parsed', async () => {
  const unheardOf = [{ uid: 'a' }, { uid: 'b' }];
  server.handlers['get /drives/1/items'] = () => ({ ...aDrivePage([]), items: unheardOf });
  await dispatch(loadDriveLocationAsync());
  // The page loaded by the setup stays, so there is still one item, and the error tells the user
  // that the reload failed.
  expect([selectDrivePage(drive())?.items.length, drive().error]).toEqual([1, expect.anything()]);
});

describe('lost response to a change in the drive', () => {
  // A plain error without a status stands for a lost connection: the server may or may not have
  // carried out the change.
  const lost = () => Promise.reject(new Error('offline'));
  const madeCount = (name: string) => server.asked.filter((each) => each === name).length;
  // Lets a minute of fake time pass, so that the pauses between attempts end without a real wait.
  // The change has already started when it is passed in.
  const ended = async <Result>(change: Promise<Result>) => {
    await vi.advanceTimersByTimeAsync(60_000);
    return change;
  };
  // Only these timers are faked, and other ways of scheduling keep running. The outer setup runs
  // first, so the folder is still opened in real time.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
  afterEach(() => void vi.useRealTimers());

  it('if the response to a move to the trash is lost, repeats the request and accepts that the file is already gone', async () => {
    // The first attempt is lost and the second finds nothing. Since the first may have trashed the
    // file, "not found" counts as success here.
    const handlers = [lost, () => Promise.reject({ error: { code: 'not_found' }, status: 404 })];
    server.handlers[`delete ${ITEM}`] = () => handlers.shift()?.();
    expect(await ended(dispatch(runDriveActionAsync('trash')))).toBe(true);
    expect(toasts()).toEqual(['success: Moved File 5 to Trash.']);
  });

  it('creates only one folder if the response is lost and the user tries again', async () => {
    const folder = aDriveItem('8', { kind: 'folder', name: 'Plans' });
    server.handlers['post /drives/1/items'] = lost;
    const make = () => ended(dispatch(runDriveActionAsync('newFolder', { name: 'Plans' })));
    expect([await make(), drive().actionError]).toEqual([false, 'Could not reach Drive. Please try again.']);
    // The first request was slow but has created the folder, so the retry must not create another one.
    server.handlers['get /drives/1/items'] = () => aDrivePage([aDriveItem('5'), folder]);
    // One creation request in total over both tries: the second try finds "Plans" in the folder
    // and accepts it as its own.
    expect([await make(), madeCount('post /drives/1/items')]).toEqual([true, 1]);
    expect(toasts()).toEqual(['success: Created Plans.']);
  });

  it('creates a link only once if the response is lost', async () => {
    const links: object[] = [
      { id: '1', public_url: 'https://a.example/1', password_required: false, expires_at: null },
    ];
    server.handlers[`get ${ITEM}/external_links`] = () => ({ external_links: links, pagination: onePage });
    // Stores the link and then loses the response, so the change has happened although the app
    // can't know it yet.
    server.handlers[`post ${ITEM}/external_links`] = ({ external_link }) => {
      links.unshift({ ...links[0], id: '2', ...(external_link as object) });
      return lost();
    };
    // Loads the existing link first, so that the state before the change holds link 1, and link 2
    // can be told apart as new.
    await dispatch(loadDriveAccessAsync('links'));
    const expires_at = new Date(Date.now() + 7 * 86_400_000).toISOString();
    expect(await ended(dispatch(changeDriveAccessAsync({ kind: 'createLink', expires_at })))).toBe(true);
    // One request was sent, and the reload after the change shows both the old link and the new
    // one.
    expect([madeCount(`post ${ITEM}/external_links`), drive().links.length]).toEqual([1, 2]);
  });

  it('restores a version only once if the response is lost', async () => {
    const restored = aDriveItem('5', { current_version_id: 'new', name: 'Restored' });
    server.handlers[`post ${ITEM}/versions/1/restore`] = lost;
    // Asking for the item shows the restored version as current, so the action succeeds without
    // sending the restore again.
    server.handlers[`get ${ITEM}`] = () => ({ item: restored });
    dispatch(driveActions.accessChanged({ versions: [{ id: '1', version_number: 1, byte_size: 10, created_at: '' }] }));
    expect(await ended(dispatch(runDriveActionAsync('restoreVersion', { versionId: '1' })))).toBe(true);
    expect(madeCount(`post ${ITEM}/versions/1/restore`)).toBe(1);
  });

  it('copies a file only once if the response is lost and the user tries again, even if the folder contains an older copy', async () => {
    // One hour old, so "File 5 (2)" is clearly from before the copy request and must not be taken
    // for its result.
    const created_at = new Date(Date.now() - 3_600_000).toISOString();
    const items = [aDriveItem('5', { created_at }), aDriveItem('6', { name: 'File 5 (2)', created_at })];
    server.handlers['get /drives/2/items'] = () => aDrivePage([...items]);
    server.handlers[`post ${ITEM}/copy`] = lost;
    // The target is drive 2 while drive 1 is open, so the app has no list of the target folder
    // from before the request.
    const copy = () => ended(dispatch(runDriveActionAsync('copy', { driveId: '2', parentId: null })));
    expect([await copy(), drive().actionError]).toEqual([false, 'Could not reach Drive. Please try again.']);
    // The first request was slow but has created the copy, so the retry must not create another one.
    items.push(aDriveItem('7', { name: 'Copy of File 5', created_at: new Date().toISOString() }));
    // Still one copy request after both tries: the copy that has appeared since the first try is
    // accepted as the result.
    expect([await copy(), madeCount(`post ${ITEM}/copy`)]).toEqual([true, 1]);
    // The folder was not listed before the copy request, because listing a large folder takes long.
    expect(server.asked[0]).toBe(`post ${ITEM}/copy`);
  });

  it('if the response to a copy request is lost, does not mistake an older copy of the file for the new one', async () => {
    // The older copy is created just before the request, so its age alone doesn't show that it is
    // not the new one.
    const created_at = new Date().toISOString();
    const items = [aDriveItem('5'), aDriveItem('6', { name: 'File 5 (2)', created_at })];
    server.handlers['get /drives/1/items'] = () => aDrivePage(items);
    // Loads the folder again, so that file 6 is already in the list before the copy starts. That
    // makes it recognisable as an older copy.
    await openItem();
    server.handlers[`post ${ITEM}/copy`] = lost;
    expect(await ended(dispatch(runDriveActionAsync('copy')))).toBe(false);
  });
});

describe('access to a file', () => {
  // Sends the inherited member "all" with whichever page is asked for, to check that it isn't
  // listed twice.
  const members = (ids: string[], page = 1) => ({
    memberships: ids.map((id) => ({ id, principal_id: id, principal_type: 'User', role: 'viewer' })),
    inherited_memberships: [{ id: 'all', principal_id: '9', principal_type: 'Group', role: 'viewer', inherited: true }],
    inherited_audiences: ['everyone', 'partners'],
    pagination: { page, total_pages: 2, total_count: 3 },
  });
  const shown = () => drive().members.map(({ id }) => id);

  it('loads the members of a file page by page, and clears them when the sharing dialog closes', async () => {
    server.handlers[`get ${ITEM}/memberships`] = () => members(['1']);
    await dispatch(loadDriveAccessAsync('members'));
    // The app has no text for the group "partners", but must still show that this group has access.
    expect(drive().inheritedAudiences).toEqual(['everyone', 'partners']);
    server.handlers[`get ${ITEM}/memberships`] = () => members(['2'], 2);
    await dispatch(loadDriveAccessAsync('members', 2));
    // Page 1 gives 1 and "all". Page 2 adds 2 at the end but not "all" again.
    expect([shown(), drive().membersPage, drive().accessLoading]).toEqual([['1', 'all', '2'], 2, false]);
    const slow = slowResponse();
    server.handlers[`get ${ITEM}/memberships`] = () => slow.promise;
    const late = dispatch(loadDriveAccessAsync('members'));
    // Closing the dialog while the request runs empties the list. The late answer with member 3
    // must not fill it again, and the loading state must still end.
    dispatch(driveActions.dialogChanged(null));
    slow.resolve(members(['3']));
    await late;
    expect([shown(), drive().accessLoading]).toEqual([[], false]);
  });

  it('adds a member or a link without sending empty fields, and then reloads the members or links', async () => {
    const sent: unknown[] = [];
    server.handlers[`post ${ITEM}/memberships`] = (body) => {
      sent.push(body);
      return { membership: { id: '1', principal_id: '7', principal_type: 'User', role: 'viewer' } };
    };
    server.handlers[`get ${ITEM}/memberships`] = () => members(['1']);
    expect(await dispatch(changeDriveAccessAsync({ kind: 'add', id: '7' }))).toBe(true);
    expect(shown()).toEqual(['1', 'all']);
    const link = { id: '1', public_url: 'https://a.example/l', password_required: false };
    server.handlers[`post ${ITEM}/external_links`] = (body) => {
      sent.push(body);
      return { external_link: link };
    };
    server.handlers[`get ${ITEM}/external_links`] = () => ({ external_links: [link], pagination: onePage });
    expect(await dispatch(changeDriveAccessAsync({ kind: 'createLink', expires_at: 'soon', password: '' }))).toBe(true);
    // The membership gets the role "viewer", although the change named none. The empty password
    // doesn't appear in the link request at all.
    expect(sent).toEqual([
      { principal_type: 'User', principal_id: '7', role: 'viewer' },
      { external_link: { role: 'viewer', expires_at: 'soon' } },
    ]);
  });

  it('sends no request to remove a member if the user may not remove anybody', async () => {
    await openItem(aDriveConfig({ destructive: false }));
    expect(await dispatch(changeDriveAccessAsync({ kind: 'remove', id: '1' }))).toBe(false);
    // The change is refused before the action starts, so no request is sent and the drive doesn't
    // become busy.
    expect([server.asked, drive().busy]).toEqual([[], false]);
  });

  it('shows only people who match the latest search text, even if the response for an earlier text arrives later', async () => {
    const slow = slowResponse();
    server.handlers['get /people'] = () => slow.promise;
    const first = dispatch(searchDrivePeopleAsync('an'));
    server.handlers['get /people'] = () => ({ people: [{ id: 2, name: 'Ann' }] });
    await dispatch(searchDrivePeopleAsync('ann'));
    // "Dan" also contains "an", but by now the search for "ann" is the latest, so this answer is
    // dropped.
    slow.resolve({ people: [{ id: 1, name: 'Dan' }] });
    await first;
    expect(drive().people.map(({ name }) => name)).toEqual(['Ann']);
    // Two characters, but only one after trimming, which is too short. The matches are cleared,
    // and the number of requests stays at 2.
    await dispatch(searchDrivePeopleAsync('a '));
    expect([drive().people, server.asked.length]).toEqual([[], 2]);
  });
});

it('downloads each selected file, but none after a sign-out', async () => {
  const send = vi.spyOn(platform.ipc, 'send').mockReturnValue();
  const url = 'https://files.example/x';
  // The folder between the two files must be skipped: it gets no download request and no message
  // to the host.
  const items = [aDriveItem('5'), aDriveItem('8', { kind: 'folder' }), aDriveItem('6')];
  for (const id of ['5', '6']) server.handlers[`get /drives/1/items/${id}/download`] = () => ({ url });
  await dispatch(downloadDriveFilesAsync(items));
  expect(send.mock.calls).toEqual(
    ['5', '6'].map((id) => [
      'downloadFile',
      { uuid: `drive-${id}`, msgId: `drive-${id}`, url, fileName: `File ${id}` },
    ]),
  );
  // Only http and https addresses are passed to the host. File 5 comes first, and its error ends
  // the loop, so file 6 is not downloaded either and the count stays at 2.
  server.handlers[`get ${ITEM}/download`] = () => ({ url: 'file:///etc/passwd' });
  await dispatch(downloadDriveFilesAsync(items));
  expect([send.mock.calls.length, toasts()]).toEqual([2, ['error: Invalid download address']]);

  const slow = slowResponse();
  server.handlers[`get ${ITEM}/download`] = () => slow.promise;
  const late = dispatch(downloadDriveFilesAsync(items));
  // During a download, the user can still change files.
  expect(drive().busy).toBe(false);
  // Opening the drive anew ends the work that was started before. When the address arrives
  // afterwards, `isCurrent` is false and nothing is sent to the host.
  openTestDrive();
  slow.resolve({ url });
  await late;
  expect([send.mock.calls.length, drive().account]).toEqual([2, TEST_ACCOUNT]);
});

it('when a request to the host fails, shows the host’s error message or a general one', async () => {
  await dispatch(runNativeDriveAction(() => Promise.reject(new Error('The disk is full.'))));
  expect(drive().actionError).toBe('The disk is full.');
  // The rejected value is not an `Error` and so has no message to show, which leads to the general
  // text. In both cases the thunk itself doesn't reject.
  await dispatch(runNativeDriveAction(() => Promise.reject('x')));
  expect(drive().actionError).toBe('Could not complete the file operation. Please try again.');
});
