// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ZipDestination } from '../../../common/driveHostRecords';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import { driveNative } from '../native/driveNative';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDriveItem } from '../testing/testRecords';
import { cancelDriveZipAsync, dismissDriveZipAsync, resumeDriveZipsAsync, startDriveZipAsync } from './driveZipActions';
import { readPendingZips, rememberZip } from './pendingZips';
import { saveDriveZipAsync } from './saveDriveZipAsync';

const { dispatch, getState } = store;
const zips = () => getState().drive.zips;
const pending = () => readPendingZips(TEST_ACCOUNT);
const toasts = () => vi.mocked(toast.showToast).mock.calls.map(([words, kind]) => `${kind}: ${words}`);
const url = 'https://files.example/z.zip';

/**
 * The fractional progress shows that rows hold rounded values: 40.4 becomes 40.
 */
const aZip = (status: string, more: object = {}) => ({
  download: { id: 'z', status, progress: 40.4, file_name: 'Plans.zip', byte_size: 9, file_count: 2, ...more },
});
const folder = aDriveItem('5', { kind: 'folder' });
/**
 * The second item is deleted, so the request must contain only the folder.
 */
const start = () => dispatch(startDriveZipAsync([folder, aDriveItem('6', { deleted_at: 'x' })]));

let server: ReturnType<typeof driveServer>;
/**
 * The listener that the code under test has registered for the host's progress. Tests call it to
 * play the host.
 */
let tellProgress: (progress: { id: string; percent: number }) => void;

beforeEach(() => {
  vi.restoreAllMocks();
  // The polling sleeps between requests, so the tests advance the clock by hand.
  vi.useFakeTimers();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  // Differs from the server's "Plans.zip", so that the tests can tell which of the two names is
  // used.
  vi.spyOn(driveNative, 'zipDestination').mockResolvedValue({ id: 'd', name: 'My plans.zip' });
  vi.spyOn(driveNative, 'zipSave').mockResolvedValue({ saved: true });
  vi.spyOn(driveNative, 'zipCancel').mockResolvedValue();
  vi.spyOn(driveNative, 'onZipProgress').mockImplementation((listener) => {
    tellProgress = listener;
    return () => {};
  });
  openTestDrive();
  server = driveServer({
    'post /downloads': () => aZip('preparing'),
    'get /downloads/z': () => aZip('ready', { url }),
    'delete /downloads/z': () => ({}),
  });
});
afterEach(() => void vi.useRealTimers());

it('creates a zip despite failed requests, and saves it in the chosen location and under the chosen name', async () => {
  let body = {};
  server.handlers['post /downloads'] = (given) => {
    body = given;
    return aZip('preparing');
  };
  server.handlers['get /downloads/z'] = () => Promise.reject(new Error('offline'));
  await start();
  expect(body).toEqual({ items: [{ drive_id: '1', item_id: '5' }] });
  expect([zips(), pending()]).toMatchObject([[{ status: 'preparing', progress: 40, destinationId: 'd' }], ['z']]);
  // Polling fails during this time. The zip must stay "preparing" and be asked for again, which
  // the next 1500 ms show.
  await vi.advanceTimersByTimeAsync(1500);
  server.handlers['get /downloads/z'] = () => aZip('ready', { url });
  // Keeps the save pending, so that the test can look at the row during the download.
  const saving = slowResponse();
  vi.mocked(driveNative.zipSave).mockReturnValue(saving.promise as never);
  await vi.advanceTimersByTimeAsync(1500);
  expect(driveNative.zipSave).toHaveBeenCalledWith('d', url);
  // Progress for another location must not reach this row, so the result below is 33 and not 90.
  tellProgress({ id: 'another', percent: 90 });
  tellProgress({ id: 'd', percent: 33.3 });
  expect(zips()[0]).toMatchObject({ status: 'downloading', saveProgress: 33 });
  saving.resolve({ saved: true });
  await vi.advanceTimersByTimeAsync(0);
  expect([zips()[0]?.status, pending()]).toEqual(['saved', []]);
  expect(toasts()).toEqual([
    'info: Preparing My plans.zip. Follow its progress in Drive → Transfers.',
    'success: Saved My plans.zip.',
  ]);
});

it('saves a zip only once, even if it is ready before the user has chosen a location', async () => {
  const dialog = slowResponse();
  vi.mocked(driveNative.zipDestination).mockReturnValue(dialog.promise as Promise<ZipDestination>);
  const starting = start();
  // Asks for the same items while the first start still waits for the dialog. Only one request may
  // reach the server.
  void start();
  await vi.advanceTimersByTimeAsync(1500);
  // The polling has finished without a location, so it hasn't begun a save. That is now up to the
  // dialog's handler.
  expect(zips()[0]?.status).toBe('ready');
  dialog.resolve({ id: 'd', name: 'Plans.zip' });
  await starting;
  // By now the dialog's handler has begun the save. This second call must not make the host save
  // the zip again.
  await Promise.all([dispatch(saveDriveZipAsync('z')), vi.advanceTimersByTimeAsync(0)]);
  expect(driveNative.zipSave).toHaveBeenCalledTimes(1);
  expect(server.asked.filter((name) => name === 'post /downloads')).toHaveLength(1);
});

it('says when the saved zip doesn’t contain all files', async () => {
  // The server gives only a count here and no list of files, and the toast must still report it.
  server.handlers['post /downloads'] = () => aZip('ready', { left_out_count: 2 });
  server.handlers['get /downloads/z'] = () => aZip('ready', { url, left_out_count: 2 });
  await start();
  await vi.advanceTimersByTimeAsync(0);
  expect(toasts()).toEqual(['warning: Saved My plans.zip. 2 left out']);
});

it('deletes the zip when the user cancels the Save dialog', async () => {
  vi.mocked(driveNative.zipDestination).mockResolvedValue(null);
  await start();
  // Gives the polling time to wake up. The list of requests below has no "get", so the polling
  // stopped when the row was removed.
  await vi.runAllTimersAsync();
  expect([zips(), pending(), server.asked]).toEqual([[], [], ['post /downloads', 'delete /downloads/z']]);
});

// Both failures happen after the location was chosen: one in the host, the other before the host
// is called. The row must end up the same in both cases.
it.each<[string, () => void]>([
  ['the disk is full', () => vi.mocked(driveNative.zipSave).mockRejectedValueOnce(new Error('full'))],
  ['the server sends no address', () => Object.assign(server.handlers, { 'get /downloads/z': () => aZip('ready') })],
])('lets the user retry saving the zip when %s', async (_why, fail) => {
  server.handlers['post /downloads'] = () => aZip('ready');
  fail();
  await start();
  await vi.advanceTimersByTimeAsync(0);
  const error = 'The zip could not be saved. Please try again.';
  // The location is cleared because it may be the cause of the error. The zip stays remembered, so
  // that it can be retried.
  expect(zips()[0]).toMatchObject({ status: 'ready', destinationId: null, error });
  expect([pending(), toasts()]).toEqual([['z'], [`error: My plans.zip: ${error}`]]);
  server.handlers['get /downloads/z'] = () => aZip('ready', { url });
  await dispatch(saveDriveZipAsync('z'));
  // The second call of the dialog comes from the retry, which has to ask for a location again.
  expect([zips()[0]?.status, vi.mocked(driveNative.zipDestination).mock.calls.length]).toEqual(['saved', 2]);
});

it('when the user cancels the download of a zip, the zip can still be saved later', async () => {
  server.handlers['post /downloads'] = () => aZip('ready');
  const saving = slowResponse();
  // Applies to one call only. A later save would use the default result from `beforeEach`.
  vi.mocked(driveNative.zipSave).mockReturnValueOnce(saving.promise as never);
  await start();
  await vi.advanceTimersByTimeAsync(0);
  await dispatch(cancelDriveZipAsync('z'));
  expect(driveNative.zipCancel).toHaveBeenCalledWith('d');
  // The host reports a cancelled download as a normal result and not as an error, so the row has
  // no error text.
  saving.resolve({ saved: false });
  await vi.advanceTimersByTimeAsync(0);
  // Unlike after an error, the location is kept, so the next save doesn't open the dialog.
  expect(zips()[0]).toMatchObject({ status: 'ready', saveProgress: 0, destinationId: 'd', error: null });
  await dispatch(dismissDriveZipAsync('z'));
  // Dismissing a zip that is ready also deletes it from the server.
  expect([zips(), pending(), server.asked.at(-1)]).toEqual([[], [], 'delete /downloads/z']);
});

it('cancels a zip even if its download starts at the same moment', async () => {
  await start();
  const saving = slowResponse();
  vi.mocked(driveNative.zipSave).mockReturnValueOnce(saving.promise as never);
  // Holds back the answer to the deletion, so that the polling can find the zip ready and begin
  // the download in between.
  const deleting = slowResponse();
  server.handlers['delete /downloads/z'] = () => deleting.promise;
  const cancelling = dispatch(cancelDriveZipAsync('z'));
  await vi.advanceTimersByTimeAsync(1500);
  expect(zips()[0]?.status).toBe('downloading');
  deleting.resolve({});
  await cancelling;
  // The host finishes although it was told to stop. This late success must not turn "cancelled"
  // into "saved".
  saving.resolve({ saved: true });
  await vi.advanceTimersByTimeAsync(0);
  expect([zips()[0]?.status, pending()]).toEqual(['cancelled', []]);
  expect(driveNative.zipCancel).toHaveBeenCalledTimes(1);
});

it('shows an error when the server no longer has the zip', async () => {
  await start();
  // Without a handler, the test server answers that the zip doesn't exist. This ends the polling,
  // unlike the offline error in the first test.
  delete server.handlers['get /downloads/z'];
  await vi.advanceTimersByTimeAsync(1500);
  expect([zips()[0], pending()]).toMatchObject([{ status: 'failed', error: 'Not here' }, []]);
});

it('lists unsaved zips after a restart, in the server’s order', async () => {
  // Each ID goes to the front, so the stored order is z, old, gone.
  for (const id of ['gone', 'old', 'z']) rememberZip(TEST_ACCOUNT, id);
  // The list lacks "gone", which must be forgotten, and contains a zip that wasn't requested here,
  // which must not get a row.
  const listed = [aZip('preparing'), aZip('ready', { id: 'old' }), aZip('ready', { id: 'of the web' })];
  server.handlers['get /downloads'] = () => ({ downloads: listed.map(({ download }) => download) });
  await dispatch(resumeDriveZipsAsync());
  expect([zips().map(({ id }) => id), pending()]).toEqual([
    ['z', 'old'],
    ['z', 'old'],
  ]);
  // The polling continues for "z" and finds it ready. No location is known after a restart, so
  // neither a dialog nor a save may start on its own.
  await vi.advanceTimersByTimeAsync(1500);
  expect(zips()[0]?.status).toBe('ready');
  expect(driveNative.zipDestination).not.toHaveBeenCalled();
  expect(driveNative.zipSave).not.toHaveBeenCalled();
});

it('remembers the last fifty zips, newest first', () => {
  // Stores 51 IDs, from 0 to 50. The limit of 50 drops the oldest, so the last one left is 1.
  for (let id = 0; id <= 50; id++) rememberZip(TEST_ACCOUNT, `${id}`);
  expect([pending().length, pending()[0], pending().at(-1)]).toEqual([50, '50', '1']);
  // Broken JSON must count as an empty list instead of throwing an error.
  localStorage.setItem(`driveZipPending:${TEST_ACCOUNT}`, '["a", 3');
  expect(pending()).toEqual([]);
});
