import { createUuid } from '../../composer/createUuid';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { pollDriveJob } from '../jobs/pollDriveJob';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import { isSameFolder } from '../state/driveState';
import { driveText } from '../text/driveText';
import { driveDuplicatesService as service } from './driveDuplicatesService';
import {
  finishTrashAsync,
  followDuplicatesReceiptAsync,
  loadLatestDuplicatesReceiptAsync,
  TAG,
} from './duplicatesReceipts';
import { buildDuplicatesReview, duplicateTrashItems, isLiveScan } from './duplicatesReview';
import type { DuplicateScan, DuplicateTrashItem } from './duplicatesSchemas';
import type { DuplicateScope, DuplicatesState } from './duplicatesState';
import { isDriveDuplicatesAvailable } from './isDriveDuplicatesAvailable';

/**
 * Returns the ID of the scan if the server can delete it. After files were moved to the trash, the scan must stay,
 * because the undo needs it.
 */
const unusedScanId = ({ scan, gone, trashing }: DuplicatesState): string | null =>
  scan && isLiveScan(scan) && gone.length === 0 && !trashing ? scan.id : null;

const cancelScan =
  (scanId: string | null): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    if (scanId === null) return;
    const { token } = beginDriveWork(getState);
    await service.cancel(token, scanId).catch(() => log.warn(TAG, 'Could not forget a scan on the server'));
  };

/** Polls the server until a scan for duplicates has ended. Meanwhile, shows the duplicates that were found so far. */
const followScan =
  (scanId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account, isCurrent } = beginDriveWork(getState);
    if (!account) return;
    const isPreparing = (status: string | undefined) => status === 'preparing';
    await pollDriveJob({
      key: `${account}\nscan\n${scanId}`,
      working: () => {
        const { scope, scan } = getState().drive.duplicates;
        return isCurrent() && scope !== null && scan?.id === scanId && isPreparing(scan.status);
      },
      read: () => service.scan(getState().auth.sessionId, scanId),
      isWorking: isPreparing,
      onProgress: (scan) => void dispatch(driveActions.duplicatesScanLoaded({ account, scan })),
      onEnd: (scan) => void dispatch(driveActions.duplicatesScanLoaded({ account, scan })),
      onRetry: ({ code }) => log.warn(TAG, `Scan unavailable, will ask again: ${code}`),
      onLost: ({ message }) => void dispatch(driveActions.duplicatesFailed({ account, message })),
    });
  };

const startScan =
  (folder: DuplicateScope): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { token, account, isCurrent } = beginDriveWork(getState);
    const tool = () => getState().drive.duplicates;
    const isShown = () => isCurrent() && isSameFolder(tool().scope, folder);
    try {
      const scan = await service.start(token, folder.driveId, folder.parentId);
      if (!isCurrent()) return;
      // If the user has closed the tool or started another scan in the meantime, this scan is cancelled.
      const known = tool().scan;
      if (!isShown() || (known && known.id !== scan.id)) {
        await dispatch(cancelScan(scan.id));
        return;
      }
      dispatch(driveActions.duplicatesScanLoaded({ account, scan }));
      const { id, status, groups, files_checked, files_total } = scan;
      log.info(TAG, `Scan ${id} (${status}): ${groups.length} groups, ${files_checked} of ${files_total} files`);
      void dispatch(followScan(id));
    } catch (failure) {
      const { code, message } = toDriveApiError(failure);
      log.warn(TAG, `Refused: ${code}`);
      if (isShown() && tool().starting) dispatch(driveActions.duplicatesFailed({ account, message }));
    }
  };

/**
 * Opens the duplicates tool for the current folder. If the last scan is still valid, shows it again with the user's
 * ticks, unless `force` is true.
 */
export const openDriveDuplicatesAsync =
  (force = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { config, location, myDriveId, crumbs, duplicates } = getState().drive;
    const { kind, driveId, parentId } = location;
    if (!isDriveDuplicatesAvailable(config) || kind !== 'folder' || !driveId || driveId !== myDriveId) return;
    const folder = { driveId, parentId, name: crumbs.at(-1)?.name ?? '' };
    const isKnown = isSameFolder(duplicates.scope, folder);
    if (isKnown && duplicates.starting) {
      dispatch(driveActions.viewChanged('duplicates'));
      return;
    }
    const hasExpired = Date.parse(duplicates.scan?.expires_at ?? '') <= Date.now();
    const kept = !force && isKnown && isLiveScan(duplicates.scan) && !duplicates.error && !hasExpired;
    dispatch(driveActions.duplicatesOpened({ ...folder, kept }));
    if (kept && duplicates.scan) {
      await dispatch(followScan(duplicates.scan.id));
      return;
    }
    const { isCurrent } = beginDriveWork(getState);
    // The old scan is cancelled first. Otherwise, the server may return the old scan instead of starting a new one.
    await dispatch(cancelScan(unusedScanId(duplicates)));
    if (isCurrent()) await dispatch(startScan(folder));
  };

export const closeDriveDuplicatesAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const scanId = unusedScanId(getState().drive.duplicates);
  dispatch(driveActions.duplicatesClosed());
  await dispatch(cancelScan(scanId));
};

/**
 * Tells the server that the files of a group are no duplicates. The group disappears at once, and returns if the
 * request fails.
 */
export const dismissDuplicateGroupAsync =
  (groupKey: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { scan, trashing, dismissed } = getState().drive.duplicates;
    if (!scan || trashing || dismissed.includes(groupKey)) return;
    const { token, account, isCurrent } = beginDriveWork(getState);
    dispatch(driveActions.duplicateDismissed(groupKey));
    try {
      await service.dismiss(token, scan.id, groupKey);
    } catch (failure) {
      log.warn(TAG, `Dismissal not remembered: ${toDriveApiError(failure).code}`);
      if (!isCurrent() || getState().drive.duplicates.scan?.id !== scan.id) return;
      dispatch(driveActions.duplicateDismissFailed({ account, key: groupKey }));
      showToast(driveText('dup_dismiss_failed'), 'error');
    }
  };

/**
 * Returns a text that identifies the chosen files. If they differ from those of the last request, the next request gets
 * a new ID.
 */
const requestKeyOf = (items: DuplicateTrashItem[]): string =>
  items.map(({ id, group_key, confirm_shared }) => `${group_key}:${id}${confirm_shared ? '!' : ''}`).join();

/**
 * Handles an error of the request to move files to the trash. If the response was lost, checks whether the server has
 * moved the files.
 */
const failTrash =
  (failure: DriveApiError, scan: DuplicateScan, isOwn: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { code, message, isGone } = failure;
    const { account } = getState().drive;
    log.warn(TAG, `Trash failed: ${code}`);
    if (isOwn) {
      // The server no longer has the scan, so the user must start a new one.
      if (isGone) dispatch(driveActions.duplicatesScanLoaded({ account, scan: { ...scan, status: 'expired' } }));
      dispatch(driveActions.duplicatesTrashFailed({ account, message }));
    } else {
      showToast(message, 'error');
    }
    // The response was lost, so the files may have been moved. The server's record of the last move shows whether they
    // were.
    if (outcomeOfChange(failure) === 'unknown') await dispatch(loadLatestDuplicatesReceiptAsync());
  };

export const trashDuplicatesAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { duplicates, config } = getState().drive;
  const { scan, trashing, undoing, mode } = duplicates;
  if (!scan || trashing || undoing || mode !== 'review' || config?.capabilities.destructive !== true) return;
  const review = buildDuplicatesReview(duplicates);
  const items = duplicateTrashItems(review);
  if (!review.canMove || items.length === 0) return;
  const { token, account, isCurrent } = beginDriveWork(getState);
  const requestKey = requestKeyOf(items);
  const requestId = (duplicates.requestKey === requestKey && duplicates.requestId) || createUuid();
  const isOwn = () => {
    const tool = getState().drive.duplicates;
    return tool.trashing && tool.requestId === requestId;
  };
  dispatch(driveActions.duplicatesTrashStarted({ requestId, requestKey, ids: items.map(({ id }) => id) }));
  const confirmed = items.filter(({ confirm_shared }) => confirm_shared).length;
  log.info(TAG, `Trash from ${scan.id}: ${items.length} files, ${confirmed} shared and confirmed`);
  const receipt = await service.trash(token, scan.id, requestId, items).catch(toDriveApiError);
  if (!isCurrent()) return;
  if (receipt instanceof DriveApiError) {
    await dispatch(failTrash(receipt, scan, isOwn()));
    return;
  }
  if (receipt.status !== 'applying') {
    await dispatch(finishTrashAsync(receipt, isOwn()));
    return;
  }
  const { duplicatesTrashAccepted, duplicatesReceiptLoaded } = driveActions;
  dispatch((isOwn() ? duplicatesTrashAccepted : duplicatesReceiptLoaded)({ account, receipt }));
  showToast(driveText('dup_trashing'), 'info');
  await dispatch(followDuplicatesReceiptAsync(receipt));
};
