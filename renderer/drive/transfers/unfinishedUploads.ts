import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import { onRealtime } from '../../realtime/featureHooks';
import { fileNamesText } from '../text/fileNamesText';

/** The files that the end of the session keeps from arriving; the server finishes by itself what it has whole. */
const namesOnTheWay = ({ drive }: RootState): string =>
  fileNamesText(drive.transfers.filter(({ status }) => status === 'queued' || status === 'uploading'));

/** For a question whose answer may end the session; empty when nothing is on its way. */
export function unfinishedUploadsText(state: RootState): string {
  const names = namesOnTheWay(state);
  return names && translateFormat('drive_uploads_end', { names });
}

/** By account, for who was signed out unasked. */
const lost = keptEntries('driveUploadsLost', z.string());

onRealtime(
  'signingOut',
  (): AppThunk => (_dispatch, getState) => {
    const state = getState();
    const names = namesOnTheWay(state);
    if (state.auth.sessionExpired && names) lost.keep(state.drive.account, 'names', names);
  },
);

/** Tells who is back which files didn't arrive, once. */
export const tellLostUploads = (): AppThunk => (_dispatch, getState) => {
  const { account } = getState().drive;
  const names = lost.read(account, 'names');
  if (!names) return;
  lost.keep(account, 'names', null);
  showToast(translateFormat('drive_uploads_ended', { names }), 'warning', { autoClose: false });
};
