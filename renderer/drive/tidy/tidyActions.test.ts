// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import { openFolderAsync } from '../browsing/driveNavigation';
import { driveActions } from '../state/driveSlice';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDrive, aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import { applyDriveTidyAsync, closeDriveTidyAsync, openDriveTidyAsync, retargetTidyItemAsync } from './tidyActions';
import { forgetTidyReceiptAsync, loadLatestTidyReceiptAsync, undoDriveTidyAsync } from './tidyReceipts';

const { dispatch, getState } = store;
const tidy = () => getState().drive.tidy;
/**
 * Flattens each toast to "kind: words", so that one comparison checks the texts, their kinds and
 * their order.
 */
const toasts = () => vi.mocked(toast.showToast).mock.calls.map(([words, kind]) => `${kind}: ${words}`);
/** Clicks Undo in the last toast that has this button. */
const pressUndo = () =>
  vi
    .mocked(toast.showToast)
    .mock.calls.findLast(([, , options]) => options?.action)?.[2]
    ?.action?.onClick();
/**
 * Advances the fake clock and lets promises settle in between. `later(0)` runs only what is
 * already due.
 */
const later = (ms = 1500) => vi.advanceTimersByTimeAsync(ms);
/**
 * Fails without a code or status, like a request that got no answer. `refused` below fails like a
 * server that answered with an error, and the tests expect the two to be handled differently.
 */
const lost = () => Promise.reject(new Error('offline'));
const refused = (code: string, status = 422) => Promise.reject({ error: { code, message: `No: ${code}` }, status });

/**
 * `changes` is spread last, so `{ groups: [] }` replaces the default group instead of adding to
 * it.
 */
const aProposal = (status: string, changes: object = {}) => ({
  proposal: {
    id: 'p',
    status,
    drive_id: '1',
    total: 2,
    scanned: 2,
    groups: [
      {
        key: 'bills',
        destination: { kind: 'existing', id: 'b', name: 'Bills' },
        items: ['5', '6'].map((id) => ({ id, name: `File ${id}`, access: { gains: 0, loses: 0 } })),
      },
    ],
    ...changes,
  },
});
/**
 * By default both files went to folder "b", which is where the toast text "Moved 2 files into 1
 * folder" comes from.
 */
const aReceipt = (status: string, changes: object = {}) => ({
  receipt: {
    id: 'r',
    proposal_id: 'p',
    status,
    moved: ['5', '6'].map((id) => ({ id, to_parent_id: 'b' })),
    undo: { restored: 2 },
    ...changes,
  },
});

let server: ReturnType<typeof driveServer>;
/** The IDs of the requests that move files. */
let requestIds: unknown[];

/**
 * Sets the list of files before opening the folder, because opening it requests that list. The
 * tool later takes its file count from the folder that is open.
 */
async function openFolder(folderId: string | null, files = [aDriveItem('5'), aDriveItem('6')]): Promise<void> {
  server.handlers['get /drives/1/items'] = () => aDrivePage(files);
  const folder = folderId && aDriveItem(folderId, { kind: 'folder' });
  await dispatch(openFolderAsync('1', folder || null, folderId ?? 'My Drive'));
  await later(0);
}

function handleApply(handler: () => unknown): void {
  // Records the ID before calling the handler, so requests that are lost or refused count too.
  server.handlers['post /tidy/proposals/p/apply'] = ({ request_id }) => {
    requestIds.push(request_id);
    return handler();
  };
}

// The order matters: the spies and the mocked server must exist before the drive opens, and the
// user must be signed in before the personal drive is loaded for that account.
beforeEach(async () => {
  vi.restoreAllMocks();
  // Only these timers are faked. Others, such as `setImmediate`, stay real, so code that depends
  // on them doesn't wait for the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  requestIds = [];
  server = driveServer({
    'post /tidy/proposals': () => aProposal('ready'),
    'delete /tidy/proposals/p': () => ({}),
    'get /tidy/receipts/r': () => aReceipt('done'),
    'post /tidy/receipts/r/undo': () => aReceipt('undone'),
    'get /tidy/receipts/latest': () => ({ receipt: null }),
  });
  handleApply(() => aReceipt('done'));
  // `aDriveConfig` doesn't include `tidy_up` by default, and the tool is unavailable without it.
  openTestDrive(aDriveConfig({ tidy_up: true }));
  dispatch(driveActions.myDriveLoaded({ account: TEST_ACCOUNT, drive: aDrive('1', { kind: 'personal' }) }));
  await openFolder(null);
});
afterEach(() => void vi.useRealTimers());

describe('proposal of folders for tidying up', () => {
  it('shows the proposed folders as soon as the server has found them, even after a failed request', async () => {
    server.handlers['post /tidy/proposals'] = () => aProposal('preparing', { groups: [] });
    server.handlers['get /tidy/proposals/p'] = lost;
    await dispatch(openDriveTidyAsync());
    expect(tidy()).toMatchObject({ folder: { fileCount: 2 }, proposal: { groups: [] }, error: null });
    // During this time the status request fails. The tool must keep asking, because the proposal
    // arrives only in the next period.
    await later();
    server.handlers['get /tidy/proposals/p'] = () => aProposal('ready');
    await later();
    expect(tidy().proposal).toMatchObject({ status: 'ready', groups: [{ key: 'bills' }] });
  });

  it('proposes folders only for files in the user’s own drive, and shows a toast when the current folder contains no files', async () => {
    await openFolder('f', []);
    await dispatch(openDriveTidyAsync());
    expect([toasts(), getState().drive.view]).toEqual([['info: drive_tidy_none_here'], 'library']);
    // Drive 2 is not the personal drive that `beforeEach` loaded, so the tool must not ask for a
    // proposal here either.
    await dispatch(openFolderAsync('2', null, 'Shared'));
    await dispatch(openDriveTidyAsync());
    expect(server.asked).not.toContain('post /tidy/proposals');
  });

  it('keeps the proposal and the user’s changes while the tool is not shown, and deletes the proposal when the user cancels', async () => {
    await dispatch(openDriveTidyAsync());
    dispatch(driveActions.tidyTicked({ id: '5', ticked: false }));
    // Changing the view only hides the tool. Opening it again for the same folder must reuse the
    // proposal, so the list of requests below contains a single post.
    dispatch(driveActions.viewChanged('library'));
    await dispatch(openDriveTidyAsync());
    expect([tidy().edits, getState().drive.view]).toEqual([{ 5: { ticked: false } }, 'tidy']);
    await dispatch(closeDriveTidyAsync());
    expect(server.asked.filter((name) => name.includes('proposals'))).toEqual([
      'post /tidy/proposals',
      'delete /tidy/proposals/p',
    ]);
  });

  it('ignores the proposal for a folder if the user is already tidying up another folder', async () => {
    const slow = slowResponse();
    server.handlers['post /tidy/proposals'] = () => slow.promise;
    // Not awaited, because its response is held back until the second proposal has been opened.
    const first = dispatch(openDriveTidyAsync());
    await openFolder('f');
    server.handlers['post /tidy/proposals'] = () => aProposal('ready', { id: 'q' });
    await dispatch(openDriveTidyAsync());
    slow.resolve(aProposal('ready'));
    await first;
    expect(tidy()).toMatchObject({ folder: { parentId: 'f' }, proposal: { id: 'q' } });
    // Nothing uses the late proposal "p" any more, so it is deleted on the server while "q" stays
    // open.
    expect(server.asked.at(-1)).toBe('delete /tidy/proposals/p');
  });

  it('shows an error when the server refuses to propose folders, or can’t check who could open a moved file', async () => {
    server.handlers['post /tidy/proposals'] = () => refused('busy');
    await dispatch(openDriveTidyAsync());
    expect(tidy()).toMatchObject({ error: 'No: busy', starting: false });
    server.handlers['post /tidy/proposals'] = () => aProposal('ready');
    dispatch(driveActions.viewChanged('library'));
    await dispatch(openDriveTidyAsync());
    // The mocked server has no handler for the access check, so the request fails with 404 and the
    // row is marked as failed.
    await dispatch(retargetTidyItemAsync('5', { kind: 'folder', id: 'x', name: 'X', path: '' }));
    expect(tidy().access[5]).toMatchObject({ key: 'folder:x', status: 'failed' });
  });
});

describe('moving files into the proposed folders', () => {
  // Returns the promise, so each test starts with the proposal already loaded.
  beforeEach(() => dispatch(openDriveTidyAsync()));

  it('moves the files in the background, and then shows a toast with which the user can undo the move', async () => {
    // The first answer says that the move is still running. The later request for receipt "r" then
    // returns "done" with both files.
    handleApply(() => aReceipt('applying', { moved: [] }));
    const moving = dispatch(applyDriveTidyAsync());
    // A second click while the move is running must not send another request, which is why
    // `requestIds` has one entry at the end.
    await dispatch(applyDriveTidyAsync());
    await later(0);
    expect([getState().drive.view, tidy().applying]).toEqual(['library', true]);
    await later();
    await moving;
    expect([tidy().folder, tidy().receipt?.status, requestIds.length]).toEqual([null, 'done', 1]);
    pressUndo();
    await later(0);
    expect(tidy().receipt).toBeNull();
    expect(toasts()).toEqual([
      'info: drive_tidy_moving',
      'success: Moved 2 files into 1 folder.',
      'success: Put back 2 files.',
    ]);
  });

  it('retries a request to move files with the same request ID, but uses a new ID after the user has changed the proposal', async () => {
    handleApply(lost);
    const moving = dispatch(applyDriveTidyAsync());
    // Long enough in fake time for all automatic retries to fail, after which the tool returns to
    // the review with an error.
    await later(20_000);
    await moving;
    expect(tidy()).toMatchObject({
      applying: false,
      mode: 'review',
      error: 'Could not reach Drive. Please try again.',
    });
    handleApply(() => refused('full'));
    await dispatch(applyDriveTidyAsync());
    // The automatic retries and the user's own retry share one ID, so the server can recognize
    // them as the same move.
    expect(new Set(requestIds).size).toBe(1);
    // Unticking a file changes what would be moved. Under the old ID, the server could take the
    // new request for a repeat of the earlier one.
    dispatch(driveActions.tidyTicked({ id: '5', ticked: false }));
    await dispatch(applyDriveTidyAsync());
    expect(new Set(requestIds).size).toBe(2);
    expect(tidy().error).toBe('No: full');
  });

  it('when the response to a request to move files is lost, finds out that the server has moved them', async () => {
    handleApply(lost);
    const moving = dispatch(applyDriveTidyAsync());
    // Every apply request fails, but the latest receipt names proposal "p", which shows that the
    // server did start this move. The tool then follows receipt "r" until it is done.
    server.handlers['get /tidy/receipts/latest'] = () => aReceipt('applying');
    await later(20_000);
    await moving;
    expect(tidy()).toMatchObject({ folder: null, receipt: { status: 'done' } });
    expect(toasts().at(-1)).toBe('success: Moved 2 files into 1 folder.');
  });

  it('after moving the files, keeps the tool open if the user is already tidying another folder', async () => {
    const slow = slowResponse();
    handleApply(() => slow.promise);
    const moving = dispatch(applyDriveTidyAsync());
    // The user goes on to folder "f" while the first move still waits for its response. That
    // response must store its receipt without closing the proposal "q".
    await openFolder('f');
    server.handlers['post /tidy/proposals'] = () => aProposal('ready', { id: 'q' });
    await dispatch(openDriveTidyAsync());
    slow.resolve(aReceipt('applying'));
    await later();
    await moving;
    expect(getState().drive).toMatchObject({ view: 'tidy', tidy: { proposal: { id: 'q' }, receipt: { id: 'r' } } });
  });

  it('lists the files that could not be moved, even after the user has closed the tool', async () => {
    handleApply(() => aReceipt('done', { moved: [], skipped: [{ id: '6', reason: 'name_taken' }] }));
    await dispatch(applyDriveTidyAsync());
    // The receipt holds only the IDs of skipped files, so their names have to be taken from the
    // proposal and kept with the result.
    expect(tidy()).toMatchObject({ mode: 'result', skippedNames: { 6: 'File 6' } });
    expect(toasts()).toEqual(['warning: No files were moved.']);
    await dispatch(closeDriveTidyAsync());
    expect(getState().drive.view).toBe('library');
    dispatch(driveActions.tidySkippedShown());
    expect(getState().drive).toMatchObject({ view: 'tidy', tidy: { mode: 'result', skippedNames: { 6: 'File 6' } } });
    // The proposal was already applied, so closing the result must not delete it as a cancelled
    // one.
    expect(server.asked).not.toContain('delete /tidy/proposals/p');
  });

  it('shows no result after a sign-out, even if files were being moved at that time', async () => {
    const slow = slowResponse();
    handleApply(() => slow.promise);
    const moving = dispatch(applyDriveTidyAsync());
    // The session ends while the response is pending. The late answer belongs to the previous
    // session, so it must leave neither a toast nor a receipt.
    endSession();
    slow.resolve(aReceipt('done'));
    await moving;
    expect([toasts(), tidy().receipt]).toEqual([[], null]);
  });
});

describe('undo of a tidy-up', () => {
  beforeEach(async () => {
    await dispatch(openDriveTidyAsync());
    await dispatch(applyDriveTidyAsync());
    // Forgets the toast about the move but keeps the mock in place, so the tests below see only
    // toasts about the undo.
    vi.mocked(toast.showToast).mockClear();
  });

  it('when the response to an undo is lost, asks the server for the result', async () => {
    server.handlers['post /tidy/receipts/r/undo'] = lost;
    server.handlers['get /tidy/receipts/r'] = () =>
      aReceipt('undone', { undo: { restored: 1, left: [{ id: '6', reason: 'moved_since' }] } });
    await dispatch(undoDriveTidyAsync());
    // A lost response doesn't tell whether the undo happened, so the tool stays in the undoing
    // state until the receipt gives the answer.
    expect(tidy()).toMatchObject({ undoing: true, receipt: { status: 'undoing' } });
    await later();
    expect([tidy().receipt, tidy().undoing]).toEqual([null, false]);
    expect(toasts()).toEqual(['warning: Put back 1 of 2 files. The rest changed since and stayed where they are.']);
  });

  // An expired undo can't succeed later, so its receipt is dropped. "busy" is temporary, so
  // receipt "r" stays and the undo is still offered.
  it.each([
    ['undo_expired', 410, null],
    ['busy', 409, 'r'],
  ])(
    'when the server rejects an undo with the error "%s", offers it again only if a retry can succeed',
    async (code, status, expected) => {
      server.handlers['post /tidy/receipts/r/undo'] = () => refused(code, status);
      await dispatch(undoDriveTidyAsync());
      expect([tidy().receipt?.id ?? null, tidy().undoing, toasts()]).toEqual([expected, false, [`error: No: ${code}`]]);
    },
  );

  it('still offers to undo a later tidy-up after an earlier one was undone', async () => {
    const slow = slowResponse();
    server.handlers['post /tidy/receipts/r/undo'] = () => slow.promise;
    const undoing = dispatch(undoDriveTidyAsync());
    // The second tidy-up gets its own receipt "s". When the undo of "r" finishes afterwards, it
    // must not remove "s".
    handleApply(() => aReceipt('done', { id: 's' }));
    await dispatch(openDriveTidyAsync());
    await dispatch(applyDriveTidyAsync());
    slow.resolve(aReceipt('undone'));
    await undoing;
    expect(tidy()).toMatchObject({ receipt: { id: 's' }, undoing: false });
    expect(toasts().at(-1)).toBe('success: Put back 2 files.');
  });

  it('offers to undo a tidy-up even after a restart of the app, until the user dismisses the notice about it', async () => {
    // Clearing the receipt imitates a restart: the state knows nothing about the tidy-up, and only
    // the server still does.
    dispatch(driveActions.tidyReceiptCleared({ account: TEST_ACCOUNT }));
    server.handlers['get /tidy/receipts/latest'] = () => aReceipt('undoing');
    // The receipt goes from "undoing" back to "done" instead of to "undone", which means that the
    // undo failed.
    server.handlers['get /tidy/receipts/r'] = () => aReceipt('done');
    await dispatch(loadLatestTidyReceiptAsync());
    server.handlers['get /tidy/receipts/latest'] = () => aReceipt('done');
    await later();
    // The undo has failed, so the user can try it again.
    expect([toasts(), tidy().receipt?.status]).toEqual([['error: drive_tidy_undo_failed'], 'done']);
    await dispatch(forgetTidyReceiptAsync());
    expect([server.asked.at(-1), tidy().receipt]).toEqual(['delete /tidy/receipts/r', null]);
  });
});

it('proposes folders and moves files without a server if the built-in test data is enabled', async () => {
  AppNav.Set('driveTidyFixture', 'true');
  // Empties the array in place, because the mocked server keeps adding to this same array.
  server.asked.length = 0;
  const opening = dispatch(openDriveTidyAsync());
  await later(400);
  await opening;
  expect(tidy().proposal).toMatchObject({ status: 'preparing', groups: [{}] });
  // The test data adds its groups over time: one at first, and all three once the proposal is
  // ready.
  await later(6000);
  expect(tidy().proposal).toMatchObject({ status: 'ready', groups: [{}, {}, {}], left: [{}, {}] });
  const moving = dispatch(applyDriveTidyAsync());
  await later(500);
  await moving;
  // Three files move and one is skipped because its name is taken, so the undo below puts back
  // three files.
  expect(tidy()).toMatchObject({
    mode: 'result',
    receipt: { moved: [{}, {}, { to_parent_id: '520' }], skipped: [{ reason: 'name_taken' }] },
  });
  const undoing = dispatch(undoDriveTidyAsync());
  await later(500);
  await undoing;
  expect(toasts().at(-1)).toBe('success: Put back 3 files.');
  // No request with "tidy" in its path reached the mocked server, so the test data answered the
  // whole sequence.
  expect(server.asked.filter((name) => name.includes('tidy'))).toEqual([]);
});
