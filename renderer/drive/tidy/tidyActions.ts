import { createUuid } from '../../composer/createUuid';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { pollDriveJob } from '../jobs/pollDriveJob';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { beginDriveWork } from '../state/beginDriveWork';
import { selectDrivePage, selectTidyFolderNames } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import type { DriveState } from '../state/driveState';
import { isSameFolder } from '../state/driveState';
import { driveTidyService as service } from './driveTidyService';
import { isDriveTidyAvailable } from './isDriveTidyAvailable';
import { tidyDestinationKind } from './tidyGroups';
import { finishTidyAsync, followTidyReceiptAsync, loadLatestTidyReceiptAsync, TAG } from './tidyReceipts';
import { buildTidyReview, tidyApplyGroups } from './tidyReview';
import type { TidyFolder, TidyState, TidyTarget } from './tidyState';

type Place = Pick<TidyFolder, 'driveId' | 'parentId'>;

/** Returns the number of files in the current folder. Null when the listing is not completely loaded. */
function countFiles(drive: DriveState): number | null {
  const page = selectDrivePage(drive);
  if (!page || page.pagination.page < page.pagination.total_pages) return null;
  return page.items.filter(({ kind, deleted_at }) => kind === 'file' && !deleted_at).length;
}

/**
 * True when the tool already shows a valid proposal for this folder, or is loading one. Opening the tool again must
 * then not discard the user's changes.
 */
function isUnderReview({ folder, mode, starting, applying, proposal, error }: TidyState, place: Place): boolean {
  if (mode !== 'review' || !isSameFolder(folder, place)) return false;
  if (starting || applying) return true;
  const hasExpired = Date.parse(proposal?.expires_at ?? '') <= Date.now();
  return !hasExpired && (proposal?.status === 'ready' || (proposal?.status === 'preparing' && !error));
}

const cancelProposal =
  (proposalId: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const { token } = beginDriveWork(getState);
    await service.cancel(token, proposalId).catch(() => log.warn(TAG, 'Could not forget a proposal on the server'));
  };

/** Polls the proposal until the server has completed it, and meanwhile shows the folders that were found so far. */
const followProposal =
  (proposalId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account, isCurrent } = beginDriveWork(getState);
    if (!account) return;
    const isPreparing = (status: string | undefined) => status === 'preparing';
    await pollDriveJob({
      key: `${account}\nproposal\n${proposalId}`,
      working: () => {
        const { folder, proposal } = getState().drive.tidy;
        return isCurrent() && folder !== null && proposal?.id === proposalId && isPreparing(proposal.status);
      },
      read: () => service.proposal(getState().auth.sessionId, proposalId),
      isWorking: isPreparing,
      onProgress: (proposal) => void dispatch(driveActions.tidyProposalLoaded({ account, proposal })),
      onEnd: (proposal) => void dispatch(driveActions.tidyProposalLoaded({ account, proposal })),
      onRetry: ({ code }) => log.warn(TAG, `Proposal unavailable, will ask again: ${code}`),
      onLost: ({ message }) => void dispatch(driveActions.tidyFailed({ account, message })),
    });
  };

const startProposal =
  (place: Place): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { token, account, isCurrent } = beginDriveWork(getState);
    const tool = () => getState().drive.tidy;
    const isShown = () => isCurrent() && isSameFolder(tool().folder, place);
    try {
      const proposal = await service.start(token, place.driveId, place.parentId);
      if (!isCurrent()) return;
      // If the user has closed the tool in the meantime, or has requested another proposal, this one is deleted.
      const isOther = !tool().starting && tool().proposal?.id !== proposal.id;
      if (!isShown() || isOther) {
        await dispatch(cancelProposal(proposal.id));
        return;
      }
      dispatch(driveActions.tidyProposalLoaded({ account, proposal }));
      const { id, status, groups, scanned, total } = proposal;
      log.info(TAG, `Proposal ${id} (${status}): ${groups.length} groups, ${scanned} of ${total} files`);
      void dispatch(followProposal(id));
    } catch (failure) {
      const { code, message } = toDriveApiError(failure);
      log.warn(TAG, `Refused: ${code}`);
      if (isShown() && tool().starting) dispatch(driveActions.tidyFailed({ account, message }));
    }
  };

/**
 * Proposes folders for the files in the current folder, which must be in the user's own drive. An earlier proposal that
 * is still valid is shown again.
 */
export const openDriveTidyAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { drive } = getState();
  const { config, view, location, myDriveId, crumbs, tidy } = drive;
  const { kind, driveId, parentId } = location;
  if (!isDriveTidyAvailable(config) || view !== 'library') return;
  if (kind !== 'folder' || !driveId || driveId !== myDriveId) return;
  if (isUnderReview(tidy, location)) {
    dispatch(driveActions.viewChanged('tidy'));
    return;
  }
  // The built-in test data contains its own files, so the tool can be opened even in an empty folder.
  const fileCount = new AppNav().driveTidyFixture ? null : countFiles(drive);
  if (fileCount === 0) {
    showToast('drive_tidy_none_here', 'info');
    return;
  }
  dispatch(driveActions.tidyOpened({ driveId, parentId, name: crumbs.at(-1)?.name ?? '', fileCount }));
  await dispatch(startProposal({ driveId, parentId }));
};

export const closeDriveTidyAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { applying, mode, proposal } = getState().drive.tidy;
  if (applying) return;
  dispatch(driveActions.tidyClosed());
  const isUnused = mode === 'review' && ['preparing', 'ready'].includes(proposal?.status ?? '');
  if (proposal && isUnused) await dispatch(cancelProposal(proposal.id));
};

const checkAccess =
  (fileId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { folder, edits, access, proposal } = getState().drive.tidy;
    const key = access[fileId]?.key;
    if (!folder || key === undefined) return;
    const target = edits[fileId]?.target;
    const group = proposal?.groups.find((each) => each.key === key);
    const groupFolderId = group && tidyDestinationKind(group) === 'existing' ? group.destination.id : null;
    const destinationId = target?.kind === 'folder' ? target.id : groupFolderId;
    if (!destinationId) return;
    const { token, account } = beginDriveWork(getState);
    const asked = { key, ids: [fileId] };
    dispatch(driveActions.tidyAccessStarted(asked));
    try {
      const rows = await service.accessPreview(token, folder.driveId, asked.ids, destinationId);
      dispatch(driveActions.tidyAccessLoaded({ account, ...asked, rows }));
    } catch (failure) {
      log.warn(TAG, `Access preview failed: ${toDriveApiError(failure).code}`);
      dispatch(driveActions.tidyAccessFailed({ account, ...asked }));
    }
  };

/** Changes the folder to which a file will be moved. Null restores the server's proposal. */
export const retargetTidyItemAsync =
  (fileId: string, target: TidyTarget | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().drive.tidy.applying) return;
    dispatch(driveActions.tidyRetargeted({ id: fileId, target }));
    if (getState().drive.tidy.access[fileId]?.status === 'checking') await dispatch(checkAccess(fileId));
  };

export const retryTidyAccessAsync =
  (fileId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().drive.tidy.access[fileId]?.status === 'failed') await dispatch(checkAccess(fileId));
  };

const isOfRequest = (getState: () => RootState, requestId: string) => {
  const { applying, requestId: running } = getState().drive.tidy;
  return applying && running === requestId;
};

/**
 * Shows the error when a request to move files has failed. If only the response was lost, asks the server whether the
 * files were moved.
 */
const failMoves =
  (failure: DriveApiError, requestId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { code, message, isGone } = failure;
    const { account, tidy } = getState().drive;
    log.warn(TAG, `Apply failed: ${code}`);
    if (isOfRequest(getState, requestId)) {
      // If the server no longer has the proposal, it is marked as expired. The user then needs a new proposal to move
      // the files.
      const proposal = isGone && tidy.proposal ? { ...tidy.proposal, status: 'expired' } : null;
      if (proposal) dispatch(driveActions.tidyProposalLoaded({ account, proposal }));
      dispatch(driveActions.tidyFailed({ account, message }));
    } else {
      showToast(message, 'error');
    }
    if (outcomeOfChange(failure) === 'unknown') await dispatch(loadLatestTidyReceiptAsync());
  };

export const applyDriveTidyAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { drive } = getState();
  const { folder, proposal, applying, mode } = drive.tidy;
  if (!folder || !proposal || applying || mode !== 'review') return;
  const review = buildTidyReview(drive.tidy, selectTidyFolderNames(drive));
  if (!review.canMove) return;
  const { token, account, isCurrent } = beginDriveWork(getState);
  const groups = tidyApplyGroups(review, folder.parentId);
  const requestId = drive.tidy.requestId ?? createUuid();
  dispatch(driveActions.tidyApplyStarted(requestId));
  log.info(TAG, `Apply ${proposal.id}: ${review.moveCount} files into ${groups.length} folders`);
  const receipt = await service.apply(token, proposal.id, requestId, groups).catch(toDriveApiError);
  if (!isCurrent()) return;
  if (receipt instanceof DriveApiError) {
    await dispatch(failMoves(receipt, requestId));
    return;
  }
  if (receipt.status !== 'applying') {
    await dispatch(finishTidyAsync(receipt));
    return;
  }
  dispatch(driveActions.tidyReceiptLoaded({ account, receipt }));
  // The server moves the files in the background, so the tool closes. It stays open if the user is already tidying up
  // another folder.
  if (isOfRequest(getState, requestId) && getState().drive.view === 'tidy')
    dispatch(driveActions.viewChanged('library'));
  showToast('drive_tidy_moving', 'info');
  await dispatch(followTidyReceiptAsync(receipt));
};
