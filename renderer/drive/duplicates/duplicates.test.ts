// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import { driveActions } from '../state/driveSlice';
import { driveServer } from '../testing/driveServer';
import { aGroup, aReceipt, aScan } from '../testing/duplicatesRecords';
import { TEST_ACCOUNT as account, openTestDrive, slowResponse } from '../testing/testDrive';
import { aDrive, aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import {
  closeDriveDuplicatesAsync,
  dismissDuplicateGroupAsync,
  openDriveDuplicatesAsync,
  trashDuplicatesAsync,
} from './duplicatesActions';
import {
  forgetDuplicatesReceiptAsync,
  loadLatestDuplicatesReceiptAsync,
  undoDuplicatesAsync,
} from './duplicatesReceipts';
import { buildDuplicatesReview } from './duplicatesReview';
import { removeUploadedCopyAsync, watchDriveUploads } from './uploadCopies';

const { dispatch, getState } = store;
const tool = () => getState().drive.duplicates;
/**
 * Goes through the review that the user sees and not the raw scan, so groups that were dismissed
 * or have lost their extra copies are missing here.
 */
const groupKeys = () => buildDuplicatesReview(tool()).sections.flatMap(({ groups }) => groups.map(({ key }) => key));
const toasts = () => vi.mocked(toast.showToast).mock.calls.map(([words, kind]) => `${kind}: ${words}`);
/**
 * Presses the action button of a toast, by default the latest. If that toast has no action,
 * nothing happens and the assertions after it have to notice.
 */
const undoOfToast = (at = -1) => vi.mocked(toast.showToast).mock.calls.at(at)?.[2]?.action?.onClick();
/**
 * Moves the simulated clock and lets promises settle on the way. The default is long enough for
 * the next repeated request to be sent.
 */
const later = (ms = 1500) => vi.advanceTimersByTimeAsync(ms);
/**
 * A failure without a status or code, as when the connection drops. The actions repeat such a
 * request by themselves, whereas a refusal ends the attempt.
 */
const lost = () => Promise.reject(new Error('Network Error'));
/**
 * Returns a handler, so it is called when it is assigned. The function above is itself a handler
 * and is assigned without a call.
 */
const refusal = (code: string, message: string) => () => Promise.reject({ error: { code, message }, status: 422 });

/**
 * The suggestions decide what is sent when the user ticks nothing: b and c go to the trash and a
 * stays. The group below has no suggestions, so its files are sent only after a tick.
 */
const copies = aGroup('identical', { a: { suggested: 'keep' }, b: { suggested: 'trash' }, c: { suggested: 'trash' } });
const drafts = aGroup('similar', { x: {}, y: {} });
const scan = (status: string, ...groups: Array<typeof copies>) => ({ scan: { ...aScan(...groups), status } });
/**
 * By default b and c are in the trash. The fields in more come last and replace the defaults, for
 * example trashed: [] while the server is still working.
 */
const receipt = (status: string, more: object = {}) => ({
  receipt: { ...aReceipt({ trashed: [{ id: 'b' }, { id: 'c' }] }), status, ...more },
});
/**
 * Here the extra fields go into the undo part of the receipt, not into the receipt itself.
 */
const undone = (more: object = {}) => receipt('undone', { undo: { restored: 2, ...more } });

let server: ReturnType<typeof driveServer>;

beforeEach(() => {
  vi.restoreAllMocks();
  // Only these functions are simulated. All other timers stay real, because the cache of listings needs them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  // Default answers, keyed by method and path. A test replaces single entries in server.handlers,
  // and server.asked records the requests in order.
  server = driveServer({
    'get /drives/1/items': () => aDrivePage([]),
    'post /duplicates/scans': () => scan('ready', copies, drafts),
    'get /duplicates/scans/scan': () => scan('ready', copies, drafts),
    'delete /duplicates/scans/scan': () => ({ ok: true }),
    'post /duplicates/scans/scan/dismissals': () => ({ ok: true }),
    'post /duplicates/scans/scan/trash': () => receipt('done'),
    'post /duplicates/receipts/receipt/undo': () => undone(),
    'get /duplicates/receipts/latest': () => ({ receipt: null }),
    'delete /duplicates/receipts/receipt': () => ({ ok: true }),
    'delete /drives/1/items/u1': () => ({ ok: true }),
  });
  openTestDrive(aDriveConfig({ find_duplicates: true }));
  dispatch(driveActions.myDriveLoaded({ account, drive: aDrive('1', { kind: 'personal' }) }));
  // The tool is opened from this folder of drive 1, so each test starts in the library view with a
  // known place to scan.
  const location = { kind: 'folder', driveId: '1', parentId: null, query: '', mode: 'names' } as const;
  dispatch(driveActions.navigate({ location, crumbs: [] }));
});
afterEach(() => {
  // The session ends while the simulated timers are still in place, because switching back to real
  // timers discards those still pending.
  endSession();
  vi.useRealTimers();
});

it('shows duplicates while the scan is still running, and keeps the user’s ticks when the tool is reopened', async () => {
  // The scan is unfinished but already contains one group. The first follow-up request then fails,
  // which must not stop the later ones.
  server.handlers['post /duplicates/scans'] = () => scan('preparing', copies);
  server.handlers['get /duplicates/scans/scan'] = lost;
  await dispatch(openDriveDuplicatesAsync());
  expect([getState().drive.view, groupKeys()]).toEqual(['duplicates', ['identical']]);
  dispatch(driveActions.duplicateTicked({ id: 'b', ticked: false }));
  await later();
  server.handlers['get /duplicates/scans/scan'] = () => scan('ready', copies, drafts);
  await later();
  expect(groupKeys()).toEqual(['identical', 'similar']);
  // Leaving the view this way does not cancel the scan. Reopening therefore finds it again, and
  // the list of posts still has one entry.
  dispatch(driveActions.viewChanged('library'));
  await dispatch(openDriveDuplicatesAsync());
  expect([tool().ticks, server.asked.filter((each) => each.startsWith('post'))]).toEqual([
    { b: false },
    ['post /duplicates/scans'],
  ]);
  // With true, the old scan is deleted before a new one starts, and the ticks that belonged to it
  // are dropped.
  await dispatch(openDriveDuplicatesAsync(true));
  expect(server.asked.slice(-2)).toEqual(['delete /duplicates/scans/scan', 'post /duplicates/scans']);
  expect(tool().ticks).toEqual({});
});

it('cancels a scan for duplicates if the user closes the tool before the server has responded', async () => {
  const slow = slowResponse();
  server.handlers['post /duplicates/scans'] = () => slow.promise;
  const opening = dispatch(openDriveDuplicatesAsync());
  // The second call arrives while the first still waits for its answer, and must not start another
  // scan.
  await dispatch(openDriveDuplicatesAsync());
  await dispatch(closeDriveDuplicatesAsync());
  // Only this answer reveals the ID of the scan, so the request to delete it can follow no
  // earlier.
  slow.resolve(scan('preparing', copies));
  await opening;
  expect(server.asked).toEqual(['post /duplicates/scans', 'delete /duplicates/scans/scan']);
  expect([tool().scan, getState().drive.view]).toEqual([null, 'library']);
});

it('hides a group of duplicates as soon as the user dismisses it, but shows it again if the request fails', async () => {
  await dispatch(openDriveDuplicatesAsync());
  server.handlers['post /duplicates/scans/scan/dismissals'] = refusal('failed', 'No');
  // Not awaited yet, so the next line sees the state before the refusal has arrived.
  const dismissing = dispatch(dismissDuplicateGroupAsync('similar'));
  expect(groupKeys()).toEqual(['identical']);
  await dismissing;
  expect(groupKeys()).toEqual(['identical', 'similar']);
  expect(toasts()).toEqual(['error: That could not be saved. Please try again.']);
});

it('waits until the server has moved the extra copies to the trash, then lets the user restore them', async () => {
  // The first answer says only that the move has begun. The receipt has to be requested until its
  // status is "done".
  server.handlers['post /duplicates/scans/scan/trash'] = () => receipt('applying', { trashed: [] });
  server.handlers['get /duplicates/receipts/receipt'] = () => receipt('done');
  await dispatch(openDriveDuplicatesAsync());
  const moving = dispatch(trashDuplicatesAsync());
  // A second call during the move must have no effect, which the single "Moving files" toast
  // confirms below.
  await dispatch(trashDuplicatesAsync());
  // Advancing by 0 ms settles the first answer without reaching the next request for the receipt.
  await vi.advanceTimersByTimeAsync(0);
  // The user has ticked this file after the request was sent, so it belongs to the next request.
  dispatch(driveActions.duplicateTicked({ id: 'x', ticked: true }));
  expect(tool()).toMatchObject({ trashing: true, sending: ['b', 'c'], trashReceiptId: 'receipt' });
  await later();
  await moving;
  expect(tool()).toMatchObject({ trashing: false, sending: [], gone: ['b', 'c'] });
  // With b and c gone, only a is left of the identical files, and a single file is no group of
  // duplicates.
  expect(groupKeys()).toEqual(['similar']);
  expect(toasts()).toEqual(['info: Moving files to Trash…', 'success: Moved 2 files to Trash.']);
  // The undo also takes two steps: "undoing" first, then "undone" from the receipt, where one of
  // the two restored files has a new name.
  server.handlers['post /duplicates/receipts/receipt/undo'] = () => receipt('undoing');
  server.handlers['get /duplicates/receipts/receipt'] = () => undone({ renamed: [{ id: 'b', name: 'b (1)' }] });
  undoOfToast();
  await later();
  expect([groupKeys(), tool().receipt, tool().undoing]).toEqual([['identical', 'similar'], null, false]);
  expect(toasts().at(-1)).toBe('success: Restored 2 files. 1 came back under a new name.');
});

it('repeats a failed move to the trash with the same request ID, but uses a new ID if the user has ticked or unticked a file', async () => {
  const handlers = [lost, refusal('busy', 'Try later')];
  const ids: unknown[] = [];
  server.handlers['post /duplicates/scans/scan/trash'] = ({ request_id }) => {
    ids.push(request_id);
    // The prepared answers are used up in turn. Once none is left, the move finishes with nothing
    // trashed and b skipped.
    return (handlers.shift() ?? (() => receipt('done', { trashed: [], skipped: [{ id: 'b', reason: 'failed' }] })))();
  };
  await dispatch(openDriveDuplicatesAsync());
  const moving = dispatch(trashDuplicatesAsync());
  // One call makes two requests here: the lost one is repeated after a pause, and the refusal then
  // ends the attempt and fills trashError.
  await later();
  await moving;
  expect(tool()).toMatchObject({ trashing: false, trashError: 'Try later' });
  await dispatch(trashDuplicatesAsync());
  // The lost request, its automatic repetition and the user's new attempt all carry one ID, so the
  // server can recognise them as the same move.
  expect([ids.length, new Set(ids).size]).toEqual([3, 1]);
  // If the user unticks a file and ticks it again, the next request gets a new ID.
  handlers.push(refusal('busy', 'Try later'));
  await dispatch(trashDuplicatesAsync());
  dispatch(driveActions.duplicateTicked({ id: 'c', ticked: false }));
  dispatch(driveActions.duplicateTicked({ id: 'c', ticked: true }));
  await dispatch(trashDuplicatesAsync());
  // Five requests used three IDs: the first three share one, the fourth follows a finished move,
  // and the fifth follows a change of ticks.
  expect([new Set(ids).size, ids.at(-1)]).toEqual([3, expect.any(String)]);
});

it('after a lost response, finds out whether the server has moved the files to the trash', async () => {
  server.handlers['post /duplicates/scans/scan/trash'] = lost;
  server.handlers['get /duplicates/receipts/latest'] = () => receipt('done');
  await dispatch(openDriveDuplicatesAsync());
  const moving = dispatch(trashDuplicatesAsync());
  // Long enough for the automatic repetitions to run out. After that, the latest receipt shows
  // that b and c were moved after all.
  await later(60_000);
  await moving;
  expect(tool()).toMatchObject({ gone: ['b', 'c'], trashError: null, trashing: false });
});

it('shows the result of a move to the trash that was started before the app was restarted', async () => {
  // The duplicates tool is never opened in this test. The unfinished receipt alone is enough to
  // follow the move to its end.
  server.handlers['get /duplicates/receipts/latest'] = () => receipt('applying', { trashed: [] });
  server.handlers['get /duplicates/receipts/receipt'] = () => receipt('done');
  const loading = dispatch(loadLatestDuplicatesReceiptAsync());
  await later();
  await loading;
  expect([toasts(), tool().receipt?.status]).toEqual([['success: Moved 2 files to Trash.'], 'done']);
  await dispatch(forgetDuplicatesReceiptAsync());
  expect([tool().receipt, server.asked.at(-1)]).toEqual([null, 'delete /duplicates/receipts/receipt']);
});

it('ignores the response about the last move to the trash if the user moves files meanwhile', async () => {
  const slow = slowResponse();
  server.handlers['get /duplicates/receipts/latest'] = () => slow.promise;
  const loading = dispatch(loadLatestDuplicatesReceiptAsync());
  await dispatch(openDriveDuplicatesAsync());
  await dispatch(trashDuplicatesAsync());
  // This answer was requested before the move and says there is no receipt. Applying it would
  // erase the newer receipt and with it the undo.
  slow.resolve({ receipt: null });
  await loading;
  expect(tool().receipt?.id).toBe('receipt');
});

it('closes the duplicates tool when no duplicates are left', async () => {
  server.handlers['post /duplicates/scans'] = () => scan('ready', copies);
  await dispatch(openDriveDuplicatesAsync());
  await dispatch(trashDuplicatesAsync());
  // The scope is cleared with the tool, but the receipt remains, so the move can still be undone
  // from the library.
  expect([getState().drive.view, tool().scope, tool().receipt?.id]).toEqual(['library', null, 'receipt']);
});

// Each row pairs the server's error code with the receipt ID that should remain. An expired undo
// drops the receipt, while a busy server leaves it for another attempt.
it.each([
  ['undo_expired', null],
  ['busy', 'receipt'],
])(
  'when the server refuses an undo with "%s", offers the undo again only if a retry can succeed',
  async (code, heldId) => {
    await dispatch(openDriveDuplicatesAsync());
    await dispatch(trashDuplicatesAsync());
    server.handlers['post /duplicates/receipts/receipt/undo'] = refusal(code, 'Not now');
    await dispatch(undoDuplicatesAsync());
    expect([tool().receipt?.id ?? null, tool().undoing, toasts().at(-1)]).toEqual([heldId, false, 'error: Not now']);
  },
);

/**
 * Describes a finished upload of a new file to drive 1. The transfer and the drive item share one
 * ID, which keeps the assertions short.
 */
const upload = (id: string, more: Partial<TransferRow> = {}): TransferRow => ({
  id,
  driveId: '1',
  parentId: null,
  name: `${id}.txt`,
  relativePath: '',
  size: 1,
  loaded: 1,
  status: 'complete',
  error: null,
  itemId: id,
  newFile: true,
  ...more,
});

it('finds new uploads that duplicate a file in the drive, and lets the user move them to the trash', async () => {
  const asked: unknown[] = [];
  const response = { status: 'pending', matches: [{ id: 'old', name: 'old.txt', path: 'Plans' }] };
  server.handlers['post /duplicates/lookup'] = ({ item_id }) => {
    asked.push(item_id);
    // Returns a copy, so changing response.status later affects only the answers still to come,
    // not one already delivered.
    return { ...response };
  };
  // The first call sets the starting point: u0 was already complete, so it is never looked up.
  dispatch(watchDriveUploads([upload('u0')]));
  // Of the five added rows only u1, u2 and u3 qualify. One is a new version of an existing file,
  // and one lies in drive 2.
  dispatch(
    watchDriveUploads([
      upload('u0'),
      ...['u1', 'u2', 'u3'].map((id) => upload(id)),
      upload('version', { newFile: false }),
      upload('elsewhere', { driveId: '2' }),
    ]),
  );
  await later(0);
  // Two lookups run at a time, so u3 waits while the first two are pending.
  expect(asked).toEqual(['u1', 'u2']);
  response.status = 'ready';
  await later();
  // u1 and u2 are asked again because their first answer was "pending", and u3 needs only one
  // request. Sorting makes the order of the requests irrelevant.
  expect(asked.toSorted()).toEqual(['u1', 'u1', 'u2', 'u2', 'u3']);
  expect(tool().uploads.map(({ itemId, match }) => [itemId, match.path])).toContainEqual(['u1', 'Plans']);
  server.handlers['get /drives/1/items/old'] = () => ({ item: aDriveItem('old') });
  await dispatch(removeUploadedCopyAsync('u1'));
  expect([tool().uploads.length, toasts()]).toEqual([2, ['success: Moved u1.txt to Trash.']]);
  server.handlers['post /drives/1/items/u1/restore'] = () => ({ item: aDriveItem('u1') });
  undoOfToast();
  await later(0);
  // The name in this toast comes from the item that the server returns, not from the name of the
  // upload.
  expect(toasts().at(-1)).toBe('success: Restored File u1.');
});

it('removes an uploaded file only while the drive contains another identical file', async () => {
  const trashed = new Set<string>();
  const alike = new Set(['t1', 't2', 'old']);
  // Lists the other identical files, so t1 gets t2 and old. Files in the trash are not left out
  // here; their deletion shows only in deleted_at below.
  server.handlers['post /duplicates/lookup'] = ({ item_id }) => ({
    status: 'ready',
    matches: [...alike]
      .filter((id) => alike.has(String(item_id)) && id !== item_id)
      .map((id) => ({ id, name: 'a.txt' })),
  });
  // Puts a finding straight into the state, so the test does not have to watch an upload first.
  const found = (itemId: string, id: string) => {
    const match = { id, name: 'a.txt', parentId: null, path: '' };
    dispatch(driveActions.uploadCopyFound({ account, copy: { itemId, driveId: '1', name: 'a.txt', match } }));
  };
  for (const id of ['t1', 't2', 'old']) {
    server.handlers[`get /drives/1/items/${id}`] = () => ({
      item: aDriveItem(id, { deleted_at: trashed.has(id) ? '2026-01-01T00:00:00Z' : null }),
    });
    // The deletion takes 10 simulated milliseconds, which leaves a gap in which a second removal
    // could still see the file as present.
    server.handlers[`delete /drives/1/items/${id}`] = async () => {
      await later(10);
      trashed.add(id);
      return { ok: true };
    };
  }
  found('t1', 't2');
  found('t2', 't1');
  // Each file is the other's copy, and both removals start together. If they did not wait for each
  // other, both files could be deleted.
  await Promise.all(['t1', 't2'].map((id) => dispatch(removeUploadedCopyAsync(id))));
  expect([...trashed]).toEqual(['t1']);
  expect(toasts()).toEqual(['success: Moved a.txt to Trash.', 'warning: No copy of this file would have been left.']);

  // The other copy was deleted together with its folder, so the uploaded file must stay.
  found('t2', 'old');
  trashed.add('old');
  await dispatch(removeUploadedCopyAsync('t2'));
  // The file stays in the drive, but its entry disappears from the list because the finding no
  // longer holds.
  expect([trashed.has('t2'), tool().uploads]).toEqual([false, []]);
  expect(toasts().at(-1)).toBe('warning: No copy of this file would have been left.');

  // The uploaded file was edited and is no copy any more, so it must stay.
  trashed.clear();
  found('t2', 'old');
  // From now on the lookup finds no match for t2, although old is back out of the trash. The
  // existence of the other file alone is therefore not enough.
  alike.delete('t2');
  await dispatch(removeUploadedCopyAsync('t2'));
  expect([trashed.has('t2'), tool().uploads, toasts().length]).toEqual([false, [], 4]);
});

it('finds, removes and restores duplicates without a server if the built-in test data is enabled', async () => {
  AppNav.Set('driveDuplicatesFixture', 'true');
  const opening = dispatch(openDriveDuplicatesAsync());
  await later(10_000);
  await opening;
  expect(groupKeys()).toEqual(['identical-1', 'same-text-1', 'similar-1']);
  // These ticks come on top of the suggestions: 9012 is moved without being ticked here. The test
  // data refuses 9032 as changed, so it ends up among the skipped files.
  for (const id of ['9013', '9032', '9033']) dispatch(driveActions.duplicateTicked({ id, ticked: true }));
  const moving = dispatch(trashDuplicatesAsync());
  await later();
  await moving;
  expect(tool().gone).toEqual(['9012', '9013', '9033']);
  expect(tool().skipped).toMatchObject({ '9032': { reason: 'changed_since' } });
  const undoing = dispatch(undoDuplicatesAsync());
  await later();
  await undoing;
  // After the undo no file counts as gone, and no request about duplicates has reached the
  // simulated server.
  expect([tool().gone, server.asked.filter((each) => each.includes('duplicates'))]).toEqual([[], []]);
  // After a developer has removed the switch from localStorage, the next request goes to the server.
  localStorage.removeItem('driveDuplicatesFixture');
  await dispatch(loadLatestDuplicatesReceiptAsync());
  expect(server.asked.at(-1)).toBe('get /duplicates/receipts/latest');
});
