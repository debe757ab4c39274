// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import { driveActions } from '../state/driveSlice';
import { openTestDrive } from '../testing/testDrive';
import { showFailedUploads, showLostUploads, unfinishedUploadsText } from './unfinishedUploads';

const { dispatch, getState } = store;
/**
 * The ID equals the name, so reporting the same name again means the same upload, not a new
 * attempt.
 */
const upload = (name: string, status: TransferRow['status']): TransferRow => ({
  id: name,
  name,
  status,
  relativePath: name,
  size: 1,
  loaded: 0,
  error: null,
  driveId: '1',
  parentId: null,
});
/**
 * The first two must never be named: one is complete, and the server has all data of the other.
 * Five remain, of which the text names three and counts 2 more.
 */
const transfers = [
  upload('there.txt', 'complete'),
  upload('whole.txt', 'finishing'),
  upload('a.mov', 'uploading'),
  ...['b', 'c', 'd', 'e'].map((name) => upload(name, 'queued')),
];

it('tells the user only once which uploads were interrupted by an expired session', () => {
  const shown = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  openTestDrive();
  dispatch(driveActions.nativeChanged({ transfers, copies: [] }));
  expect(unfinishedUploadsText(getState())).toContain('a.mov, b, c and 2 more.');

  // The session hasn't expired yet, so this ordinary sign-out stores no names, and the next call
  // finds nothing to show.
  void dispatch(announce('signingOut'));
  dispatch(showLostUploads());
  expect(shown).not.toHaveBeenCalled();

  // Must come before the announcement, because the sign-out hook reads this flag to decide whether
  // to store the names.
  dispatch(authSliceActions.markSessionExpired());
  void dispatch(announce('signingOut'));
  // Names are stored per account, so another account sees no message, and its drive has no
  // unfinished uploads.
  dispatch(driveActions.bootStarted('acme.example:8'));
  dispatch(showLostUploads());
  expect([shown.mock.calls.length, unfinishedUploadsText(getState())]).toEqual([0, '']);
  // Back in the account whose uploads were interrupted. The first call shows the names and deletes
  // them, so the second stays silent.
  dispatch(driveActions.bootStarted('acme.example:7'));
  dispatch(showLostUploads());
  dispatch(showLostUploads());
  expect(shown.mock.calls.map(([words]) => words)).toEqual([
    'Your session expired before these files finished uploading to Drive: a.mov, b, c and 2 more. Upload them again.',
  ]);
});

it('tells the user once which uploads have failed, unless the drive shows them', () => {
  const shown = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  openTestDrive();
  // The order matters: `showFailedUploads` compares the new rows with those in the store. If the
  // store were updated first, each failure would already be known, and no message would appear.
  const report = (...rows: TransferRow[]) => {
    dispatch(showFailedUploads(rows));
    dispatch(driveActions.nativeChanged({ transfers: rows, copies: [] }));
  };
  report(upload('a.mov', 'uploading'));
  const a = { ...upload('a.mov', 'failed'), error: 'This folder is not available.' };
  // One failed upload, so the message gives its own error.
  report(a, upload('b.mov', 'uploading'));
  // "b.mov" is a new failure, so the message names both files, with the general text instead of
  // one file's error. The identical report after it adds no failure and stays silent.
  report(a, upload('b.mov', 'failed'), upload('c.mov', 'uploading'));
  report(a, upload('b.mov', 'failed'), upload('c.mov', 'uploading'));
  dispatch(navigationSliceActions.toggleDrivePanel(true));
  dispatch(driveActions.viewChanged('transfers'));
  // "c.mov" is a new failure, but the open list of transfers already shows it.
  report(a, upload('b.mov', 'failed'), upload('c.mov', 'failed'));
  expect(shown.mock.calls.map(([words]) => words)).toEqual([
    'a.mov: This folder is not available.',
    'a.mov, b.mov: Upload interrupted',
  ]);
});

it.each([
  ['folder', 0],
  ['recent', 1],
  ['search', 1],
] as const)('while the drive shows the list "%s", a failed upload to My Drive causes %i messages', (kind, count) => {
  const shown = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  openTestDrive();
  dispatch(navigationSliceActions.toggleDrivePanel(true));
  const { driveId, parentId } = upload('a.mov', 'failed');
  // Drive and folder match the upload in all three cases, so only the kind of list decides.
  // "recent" and "search" don't count as showing the folder.
  dispatch(driveActions.navigate({ location: { kind, driveId, parentId, query: '', mode: 'names' }, crumbs: [] }));
  dispatch(showFailedUploads([upload('a.mov', 'failed')]));
  expect(shown).toHaveBeenCalledTimes(count);
});

it('does not name a failed file that was uploaded again when another upload fails', () => {
  const shown = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  openTestDrive();
  // With the panel closed, no upload counts as shown, so only the repeated upload can keep "a.mov"
  // out of the message.
  dispatch(navigationSliceActions.toggleDrivePanel(false));
  const again = { ...upload('a.mov', 'complete'), id: 'again' };
  dispatch(showFailedUploads([upload('a.mov', 'failed'), again, upload('b.mov', 'failed')]));
  expect(shown.mock.calls.map(([words]) => words)).toEqual(['b.mov: Upload interrupted']);
});
