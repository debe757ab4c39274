// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import { driveActions } from '../state/driveSlice';
import { openTestDrive } from '../testing/testDrive';
import { showLostUploads, unfinishedUploadsText } from './unfinishedUploads';

const { dispatch, getState } = store;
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

  void dispatch(announce('signingOut'));
  dispatch(showLostUploads());
  expect(shown).not.toHaveBeenCalled();

  dispatch(authSliceActions.markSessionExpired());
  void dispatch(announce('signingOut'));
  dispatch(driveActions.bootStarted('acme.example:8'));
  dispatch(showLostUploads());
  expect([shown.mock.calls.length, unfinishedUploadsText(getState())]).toEqual([0, '']);
  dispatch(driveActions.bootStarted('acme.example:7'));
  dispatch(showLostUploads());
  dispatch(showLostUploads());
  expect(shown.mock.calls.map(([words]) => words)).toEqual([
    'Your session expired before these files finished uploading to Drive: a.mov, b, c and 2 more. Upload them again.',
  ]);
});
