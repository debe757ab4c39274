// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type DriveSnapshot, MAX_DRIVE_BYTES, type TransferRow } from '../../../common/driveHostRecords';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { driveActions } from '../state/driveSlice';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, signInForDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import { useDriveBinding } from './useDriveBinding';

/**
 * Reads the store again on every call, so an assertion sees the state after the latest dispatch.
 */
const drive = () => store.getState().drive;
const origin = 'https://acme.example';

/** The requests that were sent to the host, in order. */
let calls: Array<[channel: string, payload: unknown]>;
/**
 * The listeners that the hook has registered, by channel. Calling one of them plays a message from
 * the host.
 */
let events: Record<string, (payload?: unknown) => void>;
let server: ReturnType<typeof driveServer>;
/** The host's response to `drive:session`. */
let bound: unknown;

/**
 * The defaults describe a finished upload to drive 1, the drive whose listing is counted below.
 * `hasArrivedIn` ignores other drives while a folder is shown.
 */
const transfer = (id: string, status: TransferRow['status'] = 'complete'): TransferRow => ({
  id,
  name: `${id}.txt`,
  relativePath: `${id}.txt`,
  size: 1,
  loaded: 1,
  status,
  error: null,
  driveId: '1',
  parentId: null,
});
/**
 * Account and origin match the signed-in user. If either differs, `isOwn` drops the report.
 */
const snapshot = (transfers: TransferRow[], changes: Partial<DriveSnapshot> = {}): DriveSnapshot => ({
  accountId: '7',
  origin,
  transfers,
  copies: [],
  ...changes,
});
const channels = () => calls.map(([channel]) => channel);
const listings = () => server.asked.filter((name) => name === 'get /drives/1/items').length;

function Binding() {
  useDriveBinding();
  return null;
}

beforeEach(() => {
  calls = [];
  events = {};
  // With null, the session request still succeeds and later reports are accepted, but there is no
  // first snapshot to show.
  bound = null;
  vi.spyOn(platform.ipc, 'invoke').mockImplementation(async (channel, payload) => {
    calls.push([channel, payload]);
    // `bound` is read when the request arrives, so a test can still set it until it renders
    // `Binding`.
    return channel === 'drive:session' ? bound : undefined;
  });
  vi.spyOn(platform.ipc, 'on').mockImplementation((channel, listener) => {
    events[channel] = listener as (payload?: unknown) => void;
    return () => {
      delete events[channel];
    };
  });
  server = driveServer({ 'get /drives/1/items': () => aDrivePage([aDriveItem('1')]) });
});
afterEach(() => vi.restoreAllMocks());

it('keeps the host signed in while the drive’s settings are loading, because uploads may still be running', async () => {
  signInForDrive();
  const draw = pageForTest();
  await draw(<Binding />);
  store.dispatch(driveActions.bootStarted(TEST_ACCOUNT));
  await draw(<Binding />);
  // With `denied: false`, the drive only failed to load. `isOff` stays false, so the host must not
  // be signed out.
  store.dispatch(driveActions.gateFailed({ account: TEST_ACCOUNT, message: 'No answer', denied: false }));
  await draw(<Binding />);
  expect(calls).toEqual([]);

  store.dispatch(driveActions.configLoaded({ account: TEST_ACCOUNT, config: { ...aDriveConfig(), enabled: false } }));
  await draw(<Binding />);
  expect(calls).toEqual([['drive:signout', { chosen: false }]]);
});

it('tells the host the signed-in account and its upload limit, which never exceeds the host’s maximum', async () => {
  AppNav.Set('useDriveEdit', 'true');
  // 50,000 MB are 52,428,800,000 bytes, more than the host accepts, so `toSession` sends
  // `MAX_DRIVE_BYTES` instead.
  openTestDrive(aDriveConfig({}, { max_upload_mb: 50_000 }));
  bound = snapshot([transfer('a', 'uploading')]);
  await pageForTest()(<Binding />);
  const session = { origin, accountId: '7', sessionId: 't', maxBytes: MAX_DRIVE_BYTES, canWrite: true };
  expect(calls).toEqual([['drive:session', expect.objectContaining(session)]]);
  expect(drive().transfers.map(({ id }) => id)).toEqual(['a']);
});

it('shows only uploads of the signed-in account, and reloads the listing when one of them is finished', async () => {
  openTestDrive();
  store.dispatch(
    driveActions.navigate({
      location: { kind: 'folder', driveId: '1', parentId: null, query: '', mode: 'names' },
      crumbs: [],
    }),
  );
  // Waiting here lets the session request finish. Until then, the hook ignores all reports.
  await pageForTest()(<Binding />);
  const report = (told: DriveSnapshot) => events['drive:snapshot']?.(told);

  report(snapshot([transfer('x')], { accountId: '8' }));
  report(snapshot([transfer('x')], { origin: 'https://other.example' }));
  expect([drive().transfers, listings()]).toEqual([[], 0]);

  report(snapshot([transfer('a')]));
  await vi.waitFor(() => expect(drive().loading).toBe(false));
  // `a` is already known as complete and `b` is still uploading, so this report updates the list
  // of uploads without another reload.
  report(snapshot([transfer('a'), transfer('b', 'uploading')]));
  expect([drive().transfers.length, listings()]).toEqual([2, 1]);

  // An upload to another drive doesn't reload this listing.
  report(snapshot([{ ...transfer('elsewhere'), driveId: '2' }]));
  expect(listings()).toBe(1);
  // Removes the upload to the other drive, so that the list below contains exactly `a` to `d`.
  store.dispatch(driveActions.nativeChanged({ transfers: [transfer('a'), transfer('b', 'uploading')], copies: [] }));

  // Uploads that finish while the listing is loading cause only one more reload.
  const slow = slowResponse();
  server.handlers['get /drives/1/items'] = () => slow.promise;
  // The first reload may still be in its pause. This report then only marks another run as wanted,
  // and the second request follows after the pause.
  report(snapshot([transfer('b')]));
  await vi.waitFor(() => expect(listings()).toBe(2));
  // A report contains only the uploads that have changed. The others must stay in the list.
  report(snapshot([transfer('c')]));
  report(snapshot([transfer('d')]));
  // `withChanges` replaces a known row in its old place and appends new ones, so `b` stays second
  // with its new status.
  expect(drive().transfers.map(({ id, status }) => id + status)).toEqual(
    ['a', 'b', 'c', 'd'].map((id) => `${id}complete`),
  );
  expect(listings()).toBe(2);
  // The drive's settings are refreshed meanwhile, which signs the account in to the host again.
  store.dispatch(driveActions.configLoaded({ account: TEST_ACCOUNT, config: aDriveConfig() }));
  await vi.waitFor(() => expect(channels()).toEqual(['drive:session', 'drive:session']));
  // Ends the second reload. `c` and `d` both asked for a reload while it was running, which adds
  // up to one more run. The new sign-in replaced the listeners but doesn't stop the loop that was
  // already running, so the third request still comes.
  slow.resolve(aDrivePage([]));
  await vi.waitFor(() => expect(listings()).toBe(3));
});

it('when the server rejects the host’s session, renews the session and sends it to the host', async () => {
  openTestDrive();
  await pageForTest()(<Binding />);
  server.handlers['get /config'] = () => {
    // Stands for a request that renews the session on its way. The changed token makes the hook's
    // effect run again, which sends it to the host.
    store.dispatch(authSliceActions.setCredentials({ sessionId: 'renewed' }));
    return { drive: aDriveConfig() };
  };
  events['drive:auth-needed']?.();
  await vi.waitFor(() =>
    expect(calls.at(-1)).toEqual(['drive:session', expect.objectContaining({ sessionId: 'renewed' })]),
  );
  // The old token is replaced directly by the new one. An empty token in between would make the
  // hook sign the host out.
  expect(channels()).not.toContain('drive:signout');
});
