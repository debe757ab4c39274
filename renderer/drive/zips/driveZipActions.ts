/*
 * Starts, cancels, dismisses and resumes zip downloads. A start creates the zip on the server,
 * adds its row and remembers its ID in local storage, then lets the polling and the Save dialog
 * run side by side. Whichever of the two finishes last begins the save: the polling if a location
 * is already stored in the row, otherwise the dialog's handler here. The row is the shared state,
 * so the code reads it again after a wait, because the zip may have been removed or changed
 * meanwhile.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import type { DriveZipDownload } from '../../server/apiSchemas/drive';
import { onceAtATime } from '../jobs/onceAtATime';
import { driveNative } from '../native/driveNative';
import { toDriveApiError } from '../service/driveRequest';
import { deleteDriveZip, listDriveZips, startDriveZip } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveItem, DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';
import { readPendingZips, rememberZip } from './pendingZips';
import { followDriveZipAsync, revealDriveZipAsync, saveDriveZipAsync } from './saveDriveZipAsync';
import { TAG, zipWork } from './zipWork';

/**
 * Compares with true, so a config that hasn't loaded yet counts as no support.
 */
const canZip = ({ config }: DriveState) => config?.capabilities.zip_download === true;

/** Deletes a zip from the server. Errors are only logged, because the server deletes old zips anyway. */
const deleteQuietly =
  (zipId: string, warning: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    await deleteDriveZip(getState().auth.sessionId, zipId).catch(() => log.warn(TAG, warning));
  };

/** Asks the user where to save a zip, while the server creates it. */
const chooseDestination =
  ({ id: zipId, file_name: name }: DriveZipDownload): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const zip = zipWork(zipId, dispatch, getState);
    // The result has three cases: a location, null when the user cancels, and undefined when the
    // dialog fails.
    const chosen = await driveNative.zipDestination(name).catch(() => {
      log.warn(TAG, 'The Save dialog could not open');
      return undefined;
    });
    if (!zip.row()) return;
    if (chosen === undefined) {
      // The zip stays listed and remembered without a location, so a later save asks for one
      // again.
      zip.change({ error: driveText('zip_save_failed') });
      return;
    }
    if (chosen === null) {
      // Without its row, the zip no longer counts as "preparing", which also ends the polling
      // loop.
      zip.remove();
      zip.forget();
      await dispatch(deleteQuietly(zipId, 'Could not forget a zip on the server'));
      return;
    }
    // Must come before the status check. If the zip is still being created, the polling later
    // finds this location and begins the save itself.
    zip.change({ destinationId: chosen.id, name: chosen.name });
    if (zip.is('ready')) void dispatch(saveDriveZipAsync(zipId));
    else if (zip.is('preparing'))
      showToast(translateFormat('drive_zip_preparing_toast', { name: chosen.name }), 'info');
  };

/**
 * Resolves once the Save dialog has been dealt with, not when the zip is saved.
 */
export const startDriveZipAsync =
  (items: DriveItem[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const wanted = items.filter(({ deleted_at }) => !deleted_at).map(({ drive_id, id }) => ({ drive_id, item_id: id }));
    if (wanted.length === 0 || !canZip(getState().drive)) return;
    const { token, account, isCurrent } = beginDriveWork(getState);
    // The key contains the wanted items, so a second click on the same selection doesn't request a
    // second zip while the first start, including its dialog, is running.
    await onceAtATime(`start zip ${JSON.stringify(wanted)}`, async () => {
      dispatch(driveActions.actionErrorCleared());
      try {
        const download = await startDriveZip(token, wanted);
        if (!isCurrent()) return;
        zipWork(download.id, dispatch, getState).take(download);
        log.info(TAG, `Started ${download.id} (${download.status})`);
        // With another status there is nothing to wait for or save, so the row only shows the
        // outcome.
        if (download.status !== 'ready' && download.status !== 'preparing') return;
        // Remembered before the dialog opens, so that a restart during the dialog doesn't lose the
        // zip.
        rememberZip(account, download.id);
        // Not awaited, so that the user can choose a location while the server works.
        if (download.status === 'preparing') void dispatch(followDriveZipAsync(download.id));
        await dispatch(chooseDestination(download));
      } catch (failure) {
        const { code, message } = toDriveApiError(failure);
        if (!isCurrent()) return;
        log.warn(TAG, `Refused: ${code}`);
        dispatch(driveActions.zipRefused({ account, message }));
      }
    });
  };

export const cancelDriveZipAsync =
  (zipId: string): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    onceAtATime(`cancel zip ${zipId}`, async () => {
      const zip = zipWork(zipId, dispatch, getState);
      const stopDownload = async () => {
        // Reads the row at the time of the call, so that a download that began during the deletion
        // is noticed.
        const { status, destinationId } = zip.row() ?? {};
        if (status !== 'downloading' || !destinationId) return;
        await driveNative.zipCancel(destinationId).catch(() => log.warn(TAG, 'Could not stop the download'));
      };
      // Stopping a download keeps the zip on the server. The running save then sets the row back
      // to "ready".
      if (!zip.is('preparing')) return stopDownload();
      try {
        await deleteDriveZip(zip.token(), zipId);
        if (!zip.row()) return;
        // The download may have started while the zip was being deleted, so it is stopped too.
        const stopped = stopDownload();
        // Must follow the call of `stopDownload`, which reads the status before its first wait.
        // With "cancelled" already set, it would return without stopping the host.
        zip.change({ status: 'cancelled', error: null });
        zip.forget();
        await stopped;
      } catch (failure) {
        // If the zip has become ready in the meantime, the failed deletion isn't shown.
        if (zip.is('preparing')) zip.change({ error: toDriveApiError(failure).message });
      }
    });

/** Removes a zip from the list, unless it is still being created or downloaded. */
export const dismissDriveZipAsync =
  (zipId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const zip = zipWork(zipId, dispatch, getState);
    // Read before the removal, because `row` returns undefined afterwards.
    const status = zip.row()?.status;
    if (!status || status === 'preparing' || status === 'downloading') return;
    zip.remove();
    zip.forget();
    if (status === 'ready') await dispatch(deleteQuietly(zipId, 'Could not forget a ready zip on the server'));
  };

/** Continues with the zips that were requested before the app was restarted. */
export const resumeDriveZipsAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { drive } = getState();
  const { token, account, isCurrent } = beginDriveWork(getState);
  const pending = readPendingZips(account);
  if (drive.gate !== 'ready' || !canZip(drive) || pending.length === 0) return;
  try {
    const downloads = await listDriveZips(token);
    if (!isCurrent()) return;
    const listed = new Set(downloads.map(({ id }) => id));
    // The server no longer lists these zips, so asking for them at each launch would be pointless.
    for (const zipId of pending) if (!listed.has(zipId)) zipWork(zipId, dispatch, getState).forget();
    // Each zip is added at the top of the list, so the last one must be added first.
    for (const download of downloads.toReversed()) {
      const zip = zipWork(download.id, dispatch, getState);
      // Skips zips that this app didn't request, and zips whose row already exists and may hold a
      // chosen location.
      if (!pending.includes(download.id) || zip.row()) continue;
      zip.take(download);
      // A ready zip just waits in the list for the user to save it. One that has failed is shown
      // this once and then forgotten.
      if (download.status === 'preparing') void dispatch(followDriveZipAsync(download.id));
      else if (download.status !== 'ready') zip.forget();
    }
  } catch (failure) {
    log.warn(TAG, `Could not read earlier zips: ${toDriveApiError(failure).code}`);
  }
};

export const driveZipActions = {
  startDriveZipAsync,
  saveDriveZipAsync,
  cancelDriveZipAsync,
  dismissDriveZipAsync,
  revealDriveZipAsync,
  resumeDriveZipsAsync,
};
