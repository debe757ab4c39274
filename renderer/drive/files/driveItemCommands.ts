import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { showToast } from '../../foundation/utils/showToast';
import { openLinkExternally } from '../../links/openLink';
import { driveNative } from '../native/driveNative';
import { DriveApiError } from '../service/driveRequest';
import { getDriveDownloadUrl } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveItem } from '../state/driveState';
import { driveText } from '../text/driveText';

const reasonOf = (failure: unknown) => (failure instanceof Error && failure.message) || driveText('host_failed');

/** Milliseconds that a toast stays visible if the user needs time to read it. */
export const READING_MS = 10_000;

/**
 * Runs work in the background, such as a download. Errors appear as a toast, because the user may have opened another
 * dialog by then.
 */
export const runInBackground =
  (work: (token: string, isCurrent: () => boolean) => Promise<unknown>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { token, isCurrent } = beginDriveWork(getState);
    dispatch(driveActions.actionErrorCleared());
    try {
      await work(token, isCurrent);
    } catch (failure) {
      if (isCurrent()) showToast(reasonOf(failure), 'error', { autoClose: READING_MS });
    }
  };

/** Downloads files. The host asks where to save each one. Folders are skipped. */
export const downloadDriveFilesAsync = (items: DriveItem[]): AppThunk<Promise<void>> =>
  runInBackground(async (token, isCurrent) => {
    for (const { id, drive_id, name } of items.filter(({ kind }) => kind === 'file')) {
      const { url } = await getDriveDownloadUrl(token, drive_id, id);
      if (!isCurrent()) return;
      if (!/^https?:/i.test(url)) throw new DriveApiError(driveText('invalid_download'));
      const uuid = `drive-${id}`;
      platform.ipc.send('downloadFile', { uuid, msgId: uuid, url, fileName: name });
    }
  });

export const copyDriveLinkAsync =
  ({ url }: DriveItem): AppThunk<Promise<void>> =>
  async () => {
    if (url) await copyWithToast(url, 'drive_link_copied');
  };

export const openDriveItemOnWeb =
  ({ url }: DriveItem): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    if (url) openLinkExternally(url, getState().auth.sessionId);
  };

/**
 * Runs a request to the host. Meanwhile, the open dialog can't be closed. If the request fails, the dialog shows the
 * error.
 */
export const runNativeDriveAction =
  (call: () => Promise<unknown>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { isCurrent } = beginDriveWork(getState);
    dispatch(driveActions.actionStarted());
    try {
      await call();
      if (isCurrent()) dispatch(driveActions.actionFinished());
    } catch (failure) {
      if (isCurrent()) dispatch(driveActions.actionFailed(reasonOf(failure)));
    }
  };

/** Opens a copy of the file for editing, in the computer's default app for this type of file. */
export const editDriveFileAsync = ({ drive_id, id }: DriveItem): AppThunk<Promise<void>> =>
  runInBackground(async (_token, isCurrent) => {
    const notice = await driveNative.edit(drive_id, id);
    if (notice && isCurrent()) showToast(notice, 'warning', { autoClose: READING_MS });
  });
