import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { onceAtATime } from '../jobs/onceAtATime';
import { pollDriveJob } from '../jobs/pollDriveJob';
import { driveJobWorkingStatus } from '../jobs/receiptRules';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import { driveCountText } from '../text/driveCountText';
import { driveText } from '../text/driveText';
import { undoToast } from '../text/undoToast';
import { driveDuplicatesService as service } from './driveDuplicatesService';
import { buildDuplicatesReview, canUndoDuplicates } from './duplicatesReview';
import type { DuplicateReceipt } from './duplicatesSchemas';
import { isDriveDuplicatesAvailable } from './isDriveDuplicatesAvailable';

export const TAG = '[Drive/duplicates]';

/**
 * The latest toast with an Undo button for files in the trash. The toast is hidden when the user restores these files
 * in another way.
 */
let offer = { receiptId: '', toastId: '' };

const showTrashedToast =
  (receipt: DuplicateReceipt): AppThunk =>
  (dispatch, getState) => {
    const { isCurrent } = beginDriveWork(getState);
    const count = receipt.trashed.length;
    const hasFailed = receipt.status === 'failed';
    if (count === 0) {
      showToast(driveText(hasFailed ? 'dup_failed_notice' : 'dup_done_none'), 'warning');
      return;
    }
    const undo = async () => {
      if (!isCurrent() || (await dispatch(undoDuplicatesAsync(receipt)))) return;
      // The undo can't start while other files are being moved. The click on "Undo" has closed the toast, so the toast
      // is shown again for a retry.
      if (isCurrent() && canUndoDuplicates(receipt)) dispatch(showTrashedToast(receipt));
    };
    const toastId = showToast(
      hasFailed ? driveText('dup_failed_notice') : driveCountText('dup_done', count),
      hasFailed ? 'warning' : 'success',
      { ...undoToast, action: { label: 'drive_undo', onClick: () => void undo() } },
    );
    offer = { receiptId: receipt.id, toastId };
  };

/** Shows how many files were restored, and returns their IDs. */
function showRestoredToast({ id, status, trashed, undo }: DuplicateReceipt): string[] {
  const { restored = 0, left = [], renamed = [] } = undo ?? {};
  if (offer.receiptId === id) hideToast(offer.toastId);
  log.info(TAG, `Undo ${id} (${status}): ${restored} restored, ${left.length} left, ${renamed.length} renamed`);
  if (status !== 'undone') {
    showToast(driveText('dup_undo_failed'), 'error');
    return [];
  }
  const said = [
    left.length > 0
      ? translateFormat('drive_dup_undone_some', { restored, total: restored + left.length })
      : driveCountText('dup_undone', restored),
  ];
  if (renamed.length > 0) said.push(driveCountText('dup_undone_renamed', renamed.length));
  showToast(said.join(' '), left.length > 0 ? 'warning' : 'success', {
    ...undoToast,
    ...(said.length > 1 || left.length > 0 ? {} : { autoClose: 3000 }),
  });
  const leftIds = new Set(left.map((file) => file.id));
  return trashed.map((file) => file.id).filter((fileId) => !leftIds.has(fileId));
}

/**
 * True if this is the latest move to the trash. Responses about earlier moves must not replace or clear `receipt` in
 * the state.
 */
const isHeld = (getState: () => RootState, { id }: DuplicateReceipt) => getState().drive.duplicates.receipt?.id === id;

/**
 * Shows the result after files were moved to the trash. `mine` is true while the tool in which the user started the
 * move is still open.
 */
export const finishTrashAsync =
  (receipt: DuplicateReceipt, mine: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account } = getState().drive;
    const { id, status, trashed, skipped, scan_id } = receipt;
    dispatch(driveActions.duplicatesTrashFinished({ account, receipt, mine }));
    log.info(TAG, `Receipt ${id} (${status}): ${trashed.length} trashed, ${skipped.length} skipped`);
    dispatch(showTrashedToast(receipt));
    const { duplicates } = getState().drive;
    const { scan, mode } = duplicates;
    const isItsScan = scan?.status === 'ready' && (mine || scan_id === scan.id);
    if (isItsScan && mode === 'review' && buildDuplicatesReview(duplicates).groupCount === 0) {
      dispatch(driveActions.duplicatesClosed());
    }
    await dispatch(loadDriveLocationAsync());
  };

const finishUndoAsync =
  (receipt: DuplicateReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account } = getState().drive;
    const restored = showRestoredToast(receipt);
    const { duplicatesUndoFinished, duplicatesRestored } = driveActions;
    dispatch(
      isHeld(getState, receipt)
        ? duplicatesUndoFinished({ account, receipt: null, restored })
        : duplicatesRestored({ account, restored }),
    );
    // The undo has failed, so the app asks the server what can still be undone.
    if (receipt.status !== 'undone') void dispatch(loadLatestDuplicatesReceiptAsync());
    await dispatch(loadDriveLocationAsync());
  };

/** Polls the server until it has moved the files to the trash, or restored them. */
export const followDuplicatesReceiptAsync =
  (receipt: DuplicateReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account, isCurrent } = beginDriveWork(getState);
    if (!account) return;
    const { id } = receipt;
    let { status } = receipt;
    await pollDriveJob({
      key: `duplicates\n${account}\n${id}`,
      working: () => (isCurrent() ? driveJobWorkingStatus(status) : null),
      read: () => service.receipt(getState().auth.sessionId, id),
      onProgress(response) {
        status = response.status;
        if (isHeld(getState, response)) dispatch(driveActions.duplicatesReceiptLoaded({ account, receipt: response }));
      },
      onEnd(response, working) {
        if (working === 'undoing') return dispatch(finishUndoAsync(response));
        if (isHeld(getState, response)) {
          const isOwn = getState().drive.duplicates.trashReceiptId === id;
          return dispatch(finishTrashAsync(response, isOwn));
        }
        dispatch(showTrashedToast(response));
        return dispatch(loadDriveLocationAsync());
      },
      onRetry: ({ code }) => log.warn(TAG, `Receipt unavailable, will ask again: ${code}`),
      onLost({ message }) {
        if (isHeld(getState, receipt)) dispatch(driveActions.duplicatesReceiptCleared({ account }));
        showToast(message, 'error');
      },
    });
  };

const undoReceiptAsync =
  (receipt: DuplicateReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { token, account, isCurrent } = beginDriveWork(getState);
    if (isHeld(getState, receipt)) dispatch(driveActions.duplicatesUndoStarted());
    let response = await service.undo(token, receipt.id).catch(toDriveApiError);
    if (response instanceof DriveApiError) {
      const { code, message } = response;
      log.warn(TAG, `Undo refused: ${code}`);
      if (!isCurrent()) return;
      if (outcomeOfChange(response) !== 'unknown') {
        const { duplicatesUndoFinished, duplicatesUndoFailed } = driveActions;
        const isOver = code === 'undo_expired';
        if (isHeld(getState, receipt)) {
          dispatch(
            isOver
              ? duplicatesUndoFinished({ account, receipt: null, restored: [] })
              : duplicatesUndoFailed({ account }),
          );
        }
        showToast(message, 'error');
        return;
      }
      // The response was lost, but the server may be restoring the files. The app therefore polls the server as if the
      // undo had started.
      response = { ...receipt, status: 'undoing' };
    }
    if (!isCurrent()) return;
    if (response.status !== 'undoing') return dispatch(finishUndoAsync(response));
    // The file list shows the progress of an undo only for the latest move to the trash. For an earlier move, a toast
    // is shown instead.
    if (isHeld(getState, receipt)) dispatch(driveActions.duplicatesReceiptLoaded({ account, receipt: response }));
    else showToast(driveText('dup_undoing'), 'info');
    await dispatch(followDuplicatesReceiptAsync(response));
  };

/**
 * Restores files that were moved to the trash. Default: those that were moved last. Resolves to false when the undo
 * can't start now, for example because other files are being moved.
 */
export const undoDuplicatesAsync =
  (given?: DuplicateReceipt): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { receipt: held, undoing, trashing } = getState().drive.duplicates;
    const receipt = given ?? held;
    if (!receipt || undoing || trashing || !canUndoDuplicates(receipt)) return false;
    await onceAtATime(`undo duplicates ${receipt.id}`, () => dispatch(undoReceiptAsync(receipt)));
    return true;
  };

/**
 * Loads the last move to the trash that can be undone. If the server is still moving the files, for example after a
 * restart of the app, waits for the result.
 */
export const loadLatestDuplicatesReceiptAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { gate, myDriveId, config, duplicates: before } = getState().drive;
  const isBusy = ({ trashing, undoing } = getState().drive.duplicates) => trashing || undoing;
  if (gate !== 'ready' || !myDriveId || !isDriveDuplicatesAvailable(config) || isBusy()) return;
  const { token, account, isCurrent } = beginDriveWork(getState);
  const response = await service.latest(token, myDriveId).catch(toDriveApiError);
  if (response instanceof DriveApiError) {
    log.warn(TAG, `Could not read the last receipt: ${response.code}`);
    return;
  }
  const { receipt, mode } = getState().drive.duplicates;
  // If files were moved or restored during this request, its response is outdated.
  if (!isCurrent() || isBusy() || receipt !== before.receipt) return;
  if (response) {
    dispatch(driveActions.duplicatesReceiptLoaded({ account, receipt: response }));
    if (driveJobWorkingStatus(response.status)) await dispatch(followDuplicatesReceiptAsync(response));
  } else if (receipt && mode !== 'result') {
    dispatch(driveActions.duplicatesReceiptCleared({ account }));
  }
};

/** Removes the notice about the last move to the trash. The files stay in the trash. */
export const forgetDuplicatesReceiptAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { receipt, trashing, undoing } = getState().drive.duplicates;
  if (!receipt || trashing || undoing) return;
  const { token, account } = beginDriveWork(getState);
  dispatch(driveActions.duplicatesReceiptCleared({ account }));
  await service.forget(token, receipt.id).catch(() => log.warn(TAG, 'Could not forget a receipt on the server'));
};
