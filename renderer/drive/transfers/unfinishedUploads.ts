import { z } from 'zod';
import type { TransferRow } from '../../../common/driveHostRecords';
import { savedEntries } from '../../foundation/session/savedEntries';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import { onRealtime } from '../../realtime/featureHooks';
import { driveText } from '../text/driveText';
import { fileNamesText } from '../text/fileNamesText';
import { latestUploads } from './latestUploads';
import { showTransferError } from './showTransferError';

/**
 * Returns the names of the uploads that are not complete if they end now. Those with the status "finishing" are left out,
 * because the server already has all their data.
 */
const namesOnTheWay = (transfers: readonly TransferRow[]): string =>
  fileNamesText(transfers.filter(({ status }) => status === 'queued' || status === 'uploading'));

/** Returns which of these uploads won't be complete. Empty when all are. */
export function uploadsEndText(transfers: readonly TransferRow[]): string {
  const names = namesOnTheWay(transfers);
  return names && translateFormat('drive_uploads_end', { names });
}

/**
 * Returns a warning for dialogs that may end the session, for example by switching the account. Empty when no upload is
 * running.
 */
export const unfinishedUploadsText = ({ drive }: RootState): string => uploadsEndText(drive.transfers);

/** The names of uploads that were interrupted by an expired session, keyed by account. */
const lost = savedEntries('driveUploadsLost', z.string());

onRealtime(
  'signingOut',
  (): AppThunk => (_dispatch, getState) => {
    const state = getState();
    const names = namesOnTheWay(state.drive.transfers);
    if (state.auth.sessionExpired && names) lost.keep(state.drive.account, 'names', names);
  },
);

/** Tells the user once which uploads were interrupted by an expired session. */
export const showLostUploads = (): AppThunk => (_dispatch, getState) => {
  const { account } = getState().drive;
  const names = lost.read(account, 'names');
  if (!names) return;
  lost.keep(account, 'names', null);
  showToast(translateFormat('drive_uploads_ended', { names }), 'warning', { autoClose: false });
};

/** True when the drive shows the folder of the upload, or the working copies, so that the user sees whether it fails. */
function isShown({ navigation, drive }: RootState, { driveId, parentId }: TransferRow): boolean {
  const { view, location } = drive;
  const isFolder = view === 'library' && location.kind === 'folder';
  const isHere = isFolder && location.driveId === driveId && location.parentId === parentId;
  return navigation.showDrivePanel && (isHere || view === 'copies');
}

/** Tells the user which uploads have failed while the drive didn't show them. `transfers` are the latest uploads. */
export const showFailedUploads =
  (transfers: TransferRow[]): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const failed = latestUploads(transfers).filter((row) => row.status === 'failed' && !isShown(state, row));
    const known = new Set(state.drive.transfers.filter(({ status }) => status === 'failed').map(({ id }) => id));
    if (failed.every(({ id }) => known.has(id))) return;
    const reason = (failed.length === 1 && failed[0]?.error) || driveText('failed');
    dispatch(showTransferError(`${fileNamesText(failed)}: ${reason}`));
  };
