import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { movedText } from '../cards/noticeTexts';
import { onceAtATime } from '../jobs/onceAtATime';
import { pollDriveJob } from '../jobs/pollDriveJob';
import { driveJobWorkingStatus } from '../jobs/receiptRules';
import { toDriveApiError } from '../service/driveRequest';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import { driveText } from '../text/driveText';
import { undoToast } from '../text/undoToast';
import { driveTidyService } from './driveTidyService';
import { isDriveTidyAvailable } from './isDriveTidyAvailable';
import { canUndoTidy } from './tidyReview';
import type { TidyReceipt } from './tidySchemas';

export const TAG = '[Drive/tidy]';

/**
 * True while the given tidy-up is the latest one. A late response about an earlier tidy-up must not change the state.
 */
const isHeld = (getState: () => RootState, { id }: TidyReceipt) => getState().drive.tidy.receipt?.id === id;

/**
 * The toast that offers to undo the last tidy-up. It disappears when the user clicks Undo in the drive's notice about
 * the tidy-up, or dismisses this notice.
 */
let offer = { receiptId: '', toastId: '' };

function withdrawOffer({ id }: TidyReceipt): void {
  if (offer.receiptId === id) hideToast(offer.toastId);
}

const showMovedToast =
  (receipt: TidyReceipt): AppThunk =>
  (dispatch, getState) => {
    const { isCurrent } = beginDriveWork(getState);
    const { moved, status } = receipt;
    const hasFailed = status === 'failed';
    const folders = new Set(moved.map(({ to_parent_id }) => to_parent_id ?? '')).size;
    const text = hasFailed ? driveText('tidy_failed_notice') : movedText(moved.length, folders);
    if (moved.length === 0) {
      showToast(text, 'warning');
      return;
    }
    const onClick = () => {
      if (isCurrent()) void dispatch(undoDriveTidyAsync(receipt));
    };
    const action = { label: 'drive_undo', onClick };
    const toastId = showToast(text, hasFailed ? 'warning' : 'success', { ...undoToast, action });
    offer = { receiptId: receipt.id, toastId };
  };

/**
 * Tells the user that the files were moved. With `isReplaced`, the state already contains the result of a later
 * tidy-up, which must stay.
 */
export const finishTidyAsync =
  (receipt: TidyReceipt, isReplaced = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account } = getState().drive;
    const { id, status, moved, skipped, folders_created } = receipt;
    if (!isReplaced) dispatch(driveActions.tidyApplyFinished({ account, receipt }));
    const counts = `${moved.length} moved, ${skipped.length} skipped, ${folders_created.length} folders made`;
    log.info(TAG, `Receipt ${id} (${status}): ${counts}`);
    dispatch(showMovedToast(receipt));
    await dispatch(loadDriveLocationAsync());
  };

function showUndoneToast({ undo }: TidyReceipt): void {
  const restored = undo?.restored ?? 0;
  const leftCount = undo?.left.length ?? 0;
  if (leftCount > 0) {
    const text = translateFormat('drive_tidy_undone_some', { restored, total: restored + leftCount });
    showToast(text, 'warning', undoToast);
  } else {
    showToast(
      translateFormat(restored === 1 ? 'drive_tidy_undone_one' : 'drive_tidy_undone', { count: restored }),
      'success',
    );
  }
}

const finishUndoAsync =
  (receipt: TidyReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { id, status, undo } = receipt;
    if (isHeld(getState, receipt)) {
      dispatch(driveActions.tidyUndoFinished({ account: getState().drive.account, receipt: null }));
    }
    log.info(TAG, `Undo ${id} (${status}): ${undo?.restored ?? 0} put back, ${undo?.left.length ?? 0} left`);
    if (status === 'undone') {
      showUndoneToast(receipt);
    } else {
      showToast('drive_tidy_undo_failed', 'error');
      // Loads the tidy-up again, so that the user can retry the undo if that is still possible.
      void dispatch(loadLatestTidyReceiptAsync());
    }
    await dispatch(loadDriveLocationAsync());
  };

/** Polls the server until it has moved the files, or has moved them back after an undo. */
export const followTidyReceiptAsync =
  (receipt: TidyReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account, isCurrent } = beginDriveWork(getState);
    if (!account) return;
    let { status } = receipt;
    const { id } = receipt;
    await pollDriveJob({
      key: `tidy\n${account}\n${id}`,
      working: () => (isCurrent() ? driveJobWorkingStatus(status) : null),
      read: () => driveTidyService.receipt(getState().auth.sessionId, id),
      onProgress(response) {
        status = response.status;
        if (isHeld(getState, response)) dispatch(driveActions.tidyReceiptLoaded({ account, receipt: response }));
      },
      onEnd: (response, working) =>
        dispatch(
          working === 'undoing' ? finishUndoAsync(response) : finishTidyAsync(response, !isHeld(getState, response)),
        ),
      onRetry: ({ code }) => log.warn(TAG, `Receipt unavailable, will ask again: ${code}`),
      onLost({ message }) {
        if (isHeld(getState, receipt)) dispatch(driveActions.tidyReceiptCleared({ account }));
        showToast(message, 'error');
      },
    });
  };

/** Undoes a tidy-up by moving the files back to their old folders. Default: the latest tidy-up. */
export const undoDriveTidyAsync =
  (given?: TidyReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { tidy } = getState().drive;
    const receipt = given ?? tidy.receipt;
    if (!receipt || !canUndoTidy(receipt) || (isHeld(getState, receipt) && tidy.undoing)) return;
    await onceAtATime(`undo tidy ${receipt.id}`, () => dispatch(undoReceiptAsync(receipt)));
  };

const undoReceiptAsync =
  (receipt: TidyReceipt): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { token, account, isCurrent } = beginDriveWork(getState);
    withdrawOffer(receipt);
    if (isHeld(getState, receipt)) dispatch(driveActions.tidyUndoStarted());
    let response: TidyReceipt;
    try {
      response = await driveTidyService.undo(token, receipt.id);
    } catch (failure) {
      const { code, message } = toDriveApiError(failure);
      log.warn(TAG, `Undo refused: ${code}`);
      if (!isCurrent()) return;
      if (outcomeOfChange(failure) !== 'unknown') {
        const isOver = code === 'undo_expired';
        if (isHeld(getState, receipt)) {
          dispatch(
            isOver
              ? driveActions.tidyUndoFinished({ account, receipt: null })
              : driveActions.tidyUndoFailed({ account }),
          );
        }
        showToast(message, 'error');
        return;
      }
      // The request has failed without a clear result, so the server may be moving the files back. The code below asks
      // the server for the result.
      response = { ...receipt, status: 'undoing' };
    }
    if (!isCurrent()) return;
    if (isHeld(getState, receipt) && getState().drive.tidy.mode === 'result') dispatch(driveActions.tidyClosed());
    if (response.status !== 'undoing') {
      await dispatch(finishUndoAsync(response));
      return;
    }
    if (isHeld(getState, receipt)) dispatch(driveActions.tidyReceiptLoaded({ account, receipt: response }));
    void dispatch(followTidyReceiptAsync(response));
  };

const isWorking = ({ drive: { tidy } }: RootState) => tidy.applying || tidy.undoing;

/**
 * Loads the last tidy-up that can be undone. If the server is still moving the files, for example after a restart of
 * the app, starts to poll for the result.
 */
export const loadLatestTidyReceiptAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { gate, myDriveId, config } = getState().drive;
  if (gate !== 'ready' || !myDriveId || !isDriveTidyAvailable(config) || isWorking(getState())) return;
  const { token, account, isCurrent } = beginDriveWork(getState);
  const before = getState().drive.tidy.receipt;
  try {
    const receipt = await driveTidyService.latest(token, myDriveId);
    const { mode, proposal, requestId, receipt: held } = getState().drive.tidy;
    // If files were moved during this request, its response is outdated.
    if (!isCurrent() || isWorking(getState()) || held !== before) return;
    if (!receipt) {
      if (mode !== 'result') dispatch(driveActions.tidyReceiptCleared({ account }));
      return;
    }
    // The open tool may show an error because a response was lost, although the server has moved the files. The result
    // then replaces the error.
    const isOfTool = mode === 'review' && proposal !== null && receipt.proposal_id === proposal.id;
    const isResult = isOfTool && receipt.status !== 'undoing';
    if (isResult) dispatch(driveActions.tidyApplyStarted(requestId ?? receipt.id));
    dispatch(driveActions.tidyReceiptLoaded({ account, receipt }));
    if (driveJobWorkingStatus(receipt.status)) void dispatch(followTidyReceiptAsync(receipt));
    else if (isResult) await dispatch(finishTidyAsync(receipt));
  } catch (failure) {
    log.warn(TAG, `Could not read the last tidy: ${toDriveApiError(failure).code}`);
  }
};

/** Removes the notice about the last tidy-up. The files stay in their new folders. */
export const forgetTidyReceiptAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { receipt, mode } = getState().drive.tidy;
  if (!receipt || isWorking(getState())) return;
  const { token, account } = beginDriveWork(getState);
  withdrawOffer(receipt);
  if (mode === 'result') dispatch(driveActions.tidyClosed());
  dispatch(driveActions.tidyReceiptCleared({ account }));
  await driveTidyService
    .forget(token, receipt.id)
    .catch(() => log.warn(TAG, 'Could not forget a receipt on the server'));
};
