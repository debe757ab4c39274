// @vitest-environment jsdom
import { beforeEach, expect, it, type Mock, vi } from 'vitest';
import * as bootstrap from '../../bootstrap/bootstrapSelectors';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { transactions } from '../../server/transactions';
import { driveActions } from '../state/driveSlice';
import { signInForDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDriveConfig } from '../testing/testRecords';
import { loadDriveConfigAsync, refreshDriveConfigAsync, reloadDriveConfigAsync } from './loadDriveConfig';

const { dispatch, getState } = store;
const gate = () => getState().drive.gate;
const config = { drive: aDriveConfig() };
/**
 * Valid settings with the drive switched off. Loading them succeeds, yet the gate ends as "denied"
 * and not as "failed".
 */
const closed = { drive: { ...aDriveConfig(), enabled: false } };
let ask: Mock<typeof transactions.getRequest>;
/**
 * Replaces the selector for the bootstrap data. `null` denies the drive without a request, while
 * `undefined` or invalid data leads to a request.
 */
const startRecord = (section: unknown) =>
  vi.spyOn(bootstrap, 'selectBootstrapAppConfig').mockReturnValue((() => section) as never);

beforeEach(() => {
  signInForDrive();
  ask = vi.spyOn(transactions, 'getRequest').mockResolvedValue(config);
});

// The columns are the bootstrap section, the server's response, the expected gate and the expected
// number of requests. A `null` response keeps the default from `beforeEach`, which would enable
// the drive, so the "denied" rows with 0 requests also show that the server wasn't asked.
it.each([
  ['the data from the app’s start enables the drive', config, null, 'ready', 0],
  ['the data from the app’s start contains no drive', null, null, 'denied', 0],
  ['the data from the app’s start is not loaded yet', undefined, config, 'ready', 1],
  ['the data from the app’s start is invalid', { drive: 5 }, config, 'ready', 1],
  ['the data from the app’s start disables the drive', closed, null, 'denied', 0],
  ['the server denies access', undefined, { error: 'No', status: 403 }, 'denied', 1],
  ['the server has an error', undefined, { error: 'Oh', status: 500 }, 'failed', 1],
])('finds out whether the user may open the drive when %s', async (_name, section, response, expected, requests) => {
  startRecord(section);
  if (response && 'error' in response) ask.mockRejectedValue(response);
  await dispatch(loadDriveConfigAsync());
  // The account is expected even when access is denied or the request fails, because it is set
  // before the settings are read.
  expect([gate(), getState().drive.account, ask.mock.calls.length]).toEqual([expected, TEST_ACCOUNT, requests]);
});

it('requests the drive’s settings only once, except after a failure or when the caller forces a new request', async () => {
  startRecord(undefined);
  ask.mockRejectedValueOnce(new Error('offline'));
  await dispatch(loadDriveConfigAsync());
  // The first call sets the gate to "loading" before it waits, so the second returns at once. With
  // the failed request before, that makes 2 requests.
  await Promise.all([dispatch(loadDriveConfigAsync()), dispatch(loadDriveConfigAsync())]);
  await dispatch(loadDriveConfigAsync());
  expect([gate(), ask.mock.calls.length]).toEqual(['ready', 2]);
  // `null` would deny the drive, but a forced reload skips the bootstrap data and asks the server,
  // hence "ready" after a third request.
  startRecord(null);
  await dispatch(reloadDriveConfigAsync());
  expect([gate(), ask.mock.calls.length]).toEqual(['ready', 3]);
  AppNav.Set('useDrive', 'false');
  await dispatch(reloadDriveConfigAsync());
  expect(ask).toHaveBeenCalledTimes(3);
});

it('requests the drive’s settings again after five minutes, or earlier after a failure', async () => {
  startRecord(config);
  const now = vi.spyOn(Date, 'now').mockReturnValue(1_000_000);
  await dispatch(loadDriveConfigAsync());
  await dispatch(refreshDriveConfigAsync());
  expect(ask).not.toHaveBeenCalled();
  // Exactly 300,000 ms after the first read, which already counts as too old.
  now.mockReturnValue(1_300_000);
  ask.mockRejectedValueOnce(new Error('offline'));
  await dispatch(refreshDriveConfigAsync());
  ask.mockResolvedValue(closed);
  // The failed refresh has put back the old read time, so a new request is allowed although the
  // clock stands still. The first of the two calls then stores the current time before it waits,
  // which stops the second.
  await Promise.all([dispatch(refreshDriveConfigAsync()), dispatch(refreshDriveConfigAsync())]);
  expect([gate(), ask.mock.calls.length]).toEqual(['denied', 2]);
});

it('ignores the drive’s settings if they arrive after a sign-out', async () => {
  startRecord(undefined);
  const slow = slowResponse();
  ask.mockReturnValue(slow.promise);
  const loading = dispatch(loadDriveConfigAsync());
  // The new session begins while the request is still open. If the late response were accepted,
  // the gate would change from "loading" to "denied".
  signInForDrive();
  dispatch(driveActions.bootStarted(TEST_ACCOUNT));
  slow.resolve(closed);
  await loading;
  expect(gate()).toBe('loading');
});
