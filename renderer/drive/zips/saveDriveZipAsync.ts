import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import { sleep } from '../../foundation/utils/timing';
import { onceAtATime } from '../jobs/onceAtATime';
import { driveBackoffMs } from '../jobs/receiptRules';
import { driveNative } from '../native/driveNative';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { getDriveZip } from '../service/driveService';
import { driveText } from '../text/driveText';
import { showTransferError } from '../transfers/showTransferError';
import type { DriveZip } from './driveZip';
import { TAG, type ZipWork, zipWork } from './zipWork';

export const revealDriveZipAsync =
  (zipId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const destinationId = zipWork(zipId, dispatch, getState).row()?.destinationId;
    if (!destinationId) return;
    await driveNative.zipReveal(destinationId).catch(() => log.warn(TAG, 'Could not show the saved zip'));
  };

/** Tells the user that a zip has failed, because they may have opened something else since they chose its location. */
const showFailedToast =
  (zip: ZipWork): AppThunk =>
  (dispatch) => {
    const { name = '', status, error } = zip.row() ?? {};
    const text = error ? `${name}: ${error}` : translateFormat(`drive_zip_${status}`, { name });
    if (status && status !== 'cancelled') dispatch(showTransferError(text));
  };

/** Polls the server until the zip is ready, and then saves it if the user has already chosen a location. */
export const followDriveZipAsync =
  (zipId: string): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    onceAtATime(`prepare zip ${zipId}`, async () => {
      const zip = zipWork(zipId, dispatch, getState);
      for (let attempt = 0; zip.is('preparing'); attempt += 1) {
        await sleep(driveBackoffMs(attempt));
        if (!zip.is('preparing')) return;
        const response = await getDriveZip(zip.token(), zipId).catch(toDriveApiError);
        if (!zip.is('preparing')) return;
        if (response instanceof DriveApiError) {
          if (response.isGone) {
            zip.change({ status: 'failed', error: response.message });
            zip.forget();
            dispatch(showFailedToast(zip));
            return;
          }
          log.warn(TAG, `Status unavailable, will ask again: ${response.code}`);
          continue;
        }
        zip.take(response);
        if (response.status === 'ready') {
          if (zip.row()?.destinationId) void dispatch(saveDriveZipAsync(zipId, response.url));
        } else if (response.status !== 'preparing') {
          zip.forget();
          dispatch(showFailedToast(zip));
        }
      }
    });

/**
 * Returns the ID of the location in which the zip is saved, and asks the user for the location if necessary. Null when
 * the user cancels or the zip is no longer ready.
 */
async function destinationOf(zip: ZipWork, { name, destinationId }: DriveZip): Promise<string | null> {
  if (destinationId) return destinationId;
  const chosen = await driveNative.zipDestination(name);
  if (!chosen || !zip.is('ready')) return null;
  zip.change({ destinationId: chosen.id, name: chosen.name });
  return chosen.id;
}

/** Returns the download URL of the zip. Null when the zip is no longer ready. */
const addressOf =
  (zip: ZipWork, zipId: string): AppThunk<Promise<string | null>> =>
  async (dispatch) => {
    const response = await getDriveZip(zip.token(), zipId);
    if (!zip.is('ready')) return null;
    zip.take(response);
    if (response.status === 'ready') {
      if (!response.url) throw new Error('A zip without an address');
      return response.url;
    }
    if (response.status === 'preparing') void dispatch(followDriveZipAsync(zipId));
    else zip.forget();
    return null;
  };

/** Lets the host download a zip and save it. Resolves to false when the user has cancelled the download. */
async function download(zip: ZipWork, destinationId: string, address: string): Promise<boolean> {
  zip.change({ status: 'downloading', saveProgress: 0, error: null });
  const stopProgress = driveNative.onZipProgress(({ id, percent }) => {
    if (id === destinationId && zip.is('downloading')) zip.change({ saveProgress: Math.round(percent) });
  });
  return (await driveNative.zipSave(destinationId, address).finally(stopProgress)).saved;
}

/** Also says how many files are missing from the zip, because the user may want to send it to somebody. */
const showSavedToast =
  ({ id, name, leftOutCount: count }: DriveZip): AppThunk =>
  (dispatch) => {
    const label = platform.env.isMac ? 'drive_show_in_finder' : 'drive_show_in_folder';
    const action = { label, onClick: () => void dispatch(revealDriveZipAsync(id)) };
    const saved = translateFormat('drive_zip_saved_toast', { name });
    const missing = translateFormat('drive_zip_left_out', { count });
    if (count === 0) showToast(saved, 'success', { action });
    else showToast(`${saved} ${missing}`, 'warning', { action, autoClose: TOAST_MS });
  };

function showFailed(zip: ZipWork, failure: unknown): void {
  const { code, isGone, message } = toDriveApiError(failure);
  log.warn(TAG, `Save failed: ${code}`);
  if (isGone) {
    zip.change({ status: 'failed', saveProgress: 0, error: message });
    zip.forget();
    return;
  }
  // The chosen location may have caused the error, for example because its disk is full. So the retry asks for another
  // location.
  zip.change({ status: 'ready', saveProgress: 0, destinationId: null, error: driveText('zip_save_failed') });
}

/** Saves a zip that is ready. Asks for the location if none was chosen. */
export const saveDriveZipAsync =
  (zipId: string, url?: string): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    onceAtATime(`save zip ${zipId}`, async () => {
      const zip = zipWork(zipId, dispatch, getState);
      const ready = zip.row();
      if (ready?.status !== 'ready') return;
      try {
        const destinationId = await destinationOf(zip, ready);
        const address = destinationId && (url ?? (await dispatch(addressOf(zip, zipId))));
        if (!address) return;
        const isSaved = await download(zip, destinationId, address);
        if (!zip.is('downloading')) return;
        zip.change(
          isSaved ? { status: 'saved', saveProgress: 100, error: null } : { status: 'ready', saveProgress: 0 },
        );
        if (!isSaved) return;
        zip.forget();
        dispatch(showSavedToast(zip.row() ?? ready));
      } catch (failure) {
        if (!zip.row()) return;
        showFailed(zip, failure);
        dispatch(showFailedToast(zip));
      }
    });
