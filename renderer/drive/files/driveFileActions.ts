import { flushSync } from 'react-dom';
import { hasLostFocus } from '../../foundation/controls/hasLostFocus';
import { focusReturned } from '../../foundation/controls/returnedRow';
import { recordAutomaticMove, recordUserAction } from '../../foundation/inputGuard/pointerActivity';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { menuButtonOf, returnFocus } from '../panel/useDriveDetails';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { moveDriveItem, renameDriveItem, restoreDriveItem, trashDriveItem } from '../service/driveService';
import { beginDriveWork, type DriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveItem, DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';
import { undoToast } from '../text/undoToast';
import { uploadsEndText } from '../transfers/unfinishedUploads';
import { cancelUploadsTo, uploadsByPath, uploadsTo } from '../transfers/uploadsToFolder';
import { beginDriveChange } from './beginDriveChange';
import { changeDriveAccessAsync, loadDriveAccessAsync, searchDrivePeopleAsync } from './driveAccess';
import {
  copyDriveLinkAsync,
  downloadDriveFilesAsync,
  editDriveFileAsync,
  openDriveItemOnWeb,
  runNativeDriveAction,
} from './driveItemCommands';
import { copyOnce, makeFolderOnce, restoreVersionOnce } from './makeOnce';

export type DriveFileAction = 'newFolder' | 'rename' | 'trash' | 'restore' | 'move' | 'copy' | 'restoreVersion';

export interface DriveFileActionOptions {
  name?: string;
  versionId?: string;
  driveId?: string;
  parentId?: string | null;
}

interface Changed {
  name: string;
  /** The changed item. Only set after a rename or when an earlier version was restored. */
  item?: DriveItem;
  /** The server's warnings about a move or a copy. */
  warnings?: string[];
}

type ItemAction = Exclude<DriveFileAction, 'newFolder'>;
type Change = (
  work: DriveWork,
  item: DriveItem,
  options: DriveFileActionOptions,
  before: DriveState,
) => Promise<Changed>;

/** Throws while files are uploaded to a new folder. Otherwise, it would be split into an old and a new one. */
function checkUploads(folder: DriveItem, { transfers }: DriveState): void {
  if (uploadsByPath(folder, transfers).length > 0) throw new DriveApiError(driveText('quit_title'), 409);
}

const changes: Record<ItemAction, Change> = {
  async rename({ token }, item, { name = '' }, before) {
    checkUploads(item, before);
    const renamed = await renameDriveItem(token, item.drive_id, item.id, name);
    return { name: renamed.name, item: renamed };
  },
  async trash({ token }, item, _options, before) {
    await cancelUploadsTo(item, before.transfers);
    await trashDriveItem(token, item.drive_id, item.id);
    return { name: item.name };
  },
  async restore({ token }, { drive_id, id, name }) {
    await restoreDriveItem(token, drive_id, id);
    return { name };
  },
  async move({ token }, item, { driveId, parentId = null }, before) {
    checkUploads(item, before);
    const target = driveId ?? before.location.driveId;
    const { warnings } = await moveDriveItem(token, item.drive_id, item.id, target, parentId);
    return { name: item.name, warnings };
  },
  async copy(work, item, { driveId, parentId = null }, { location, pages }) {
    const { warnings } = await copyOnce(work, item, driveId ?? location.driveId, parentId, pages);
    return { name: item.name, warnings };
  },
  async restoreVersion(work, file, { versionId = '' }, { versions }) {
    const item = await restoreVersionOnce(work, file, versionId, versions);
    return { name: item.name, item };
  },
};

const doneTexts: Record<DriveFileAction, string> = {
  newFolder: 'drive_created_done',
  rename: 'drive_renamed_done',
  trash: 'drive_trashed_done',
  restore: 'drive_restored_done',
  move: 'drive_moved_done',
  copy: 'drive_copied_done',
  restoreVersion: 'drive_version_restored_done',
};

async function sendAction(
  work: DriveWork,
  action: DriveFileAction,
  options: DriveFileActionOptions,
  before: DriveState,
): Promise<Changed> {
  if (action === 'newFolder') {
    const { name = '' } = options;
    await makeFolderOnce(work, before, name);
    return { name };
  }
  if (!before.detail) throw new DriveApiError(driveText('select_file_first'), 400);
  return changes[action](work, before.detail, options, before);
}

/**
 * Shows the result of a change and closes the dialog. If the user has opened another item or dialog meanwhile, the new
 * one stays open.
 */
const showChanged =
  (action: DriveFileAction, { item }: Changed, before: DriveState): AppThunk =>
  (dispatch, getState) => {
    const { accessGeneration, dialog, detailRequest, location } = getState().drive;
    const isDialogOpen = dialog !== null && dialog === before.dialog && accessGeneration === before.accessGeneration;
    if (item) dispatch(driveActions.itemUpdated(item));
    if (before.detail && (action === 'trash' || action === 'move')) {
      dispatch(driveActions.uploadCopiesForgotten([before.detail.id]));
    }
    const hasLeft = ['trash', 'restore', 'move', 'copy'].includes(action);
    if (hasLeft && detailRequest === before.detailRequest) dispatch(driveActions.closeDetails());
    dispatch(driveActions.actionFinished());
    if (isDialogOpen) flushSync(() => void dispatch(driveActions.dialogChanged(null)));
    const isRemoved = action === 'trash' || action === 'restore' || (action === 'move' && location.kind === 'folder');
    if (!before.detail || !isRemoved) return;
    // The row must get the keyboard focus back before it is removed. The focus then moves to the next row, or to the
    // hint that the folder is empty.
    if (isDialogOpen && hasLostFocus()) returnFocus(menuButtonOf(before.detail));
    dispatch(driveActions.itemRemoved(before.detail));
  };

const showDoneToast =
  (action: DriveFileAction, name: string, before: DriveState): AppThunk =>
  (dispatch, getState) => {
    const { detail, account } = before;
    const text = translateFormat(doneTexts[action], { name });
    if (action !== 'trash' || !detail) {
      showToast(text, 'success');
      return;
    }
    let isUndone = false;
    const undo = async () => {
      if (isUndone) return;
      isUndone = true;
      await dispatch(undoDriveTrashAsync(detail, account));
      // The restored folder lacks the files whose upload was cancelled.
      const missing = uploadsEndText(uploadsTo(detail, before.transfers));
      if (missing && getState().drive.account === account) showToast(missing, 'warning', { autoClose: false });
    };
    showToast(text, 'success', { ...undoToast, action: { label: 'drive_undo', onClick: undo } });
  };

/** Changes the item in the details pane, or creates a folder in the open folder. Resolves to true on success. */
export const runDriveActionAsync =
  (action: DriveFileAction, options: DriveFileActionOptions = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    const endChange = beginDriveChange(before.busy);
    if (!endChange) return false;
    const work = beginDriveWork(getState);
    const { isCurrent } = work;
    dispatch(driveActions.actionStarted());
    try {
      const changed = await sendAction(work, action, options, before).finally(endChange);
      if (!isCurrent()) return false;
      dispatch(showChanged(action, changed, before));
      dispatch(showDoneToast(action, changed.name, before));
      // A new folder appears at once, because the user is looking for it. After other changes, the user may already be
      // moving the pointer to the next file, so the rows wait until it rests.
      await dispatch(loadDriveLocationAsync(1, action === 'newFolder' ? recordUserAction : recordAutomaticMove));
      const warning = changed.warnings?.join(' ');
      if (warning && isCurrent()) dispatch(driveActions.actionFailed(warning));
      return true;
    } catch (failure) {
      if (!isCurrent()) return false;
      dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
      // The list may be outdated, for example if a colleague has just created a folder with the same name.
      void dispatch(loadDriveLocationAsync());
      return false;
    }
  };

export const undoDriveTrashAsync =
  (item: DriveItem, account: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().drive.account !== account) return;
    const { token, isCurrent } = beginDriveWork(getState);
    try {
      if (getState().navigation.isOnline === false) throw new DriveApiError(driveText('offline_detail'));
      const restored = await restoreDriveItem(token, item.drive_id, item.id);
      if (!isCurrent()) return;
      dispatch(driveActions.itemUpdated(restored));
      showToast(translateFormat('drive_restored_done', { name: restored.name }), 'success');
      await dispatch(loadDriveLocationAsync(1, recordUserAction));
      focusReturned('drive item', restored.id);
    } catch (failure) {
      if (isCurrent()) showToast(toDriveApiError(failure).message, 'error');
    }
  };

export const driveFileActions = {
  loadDriveAccessAsync,
  searchDrivePeopleAsync,
  changeDriveAccessAsync,
  runDriveActionAsync,
  undoDriveTrashAsync,
  downloadDriveFilesAsync,
  copyDriveLinkAsync,
  openDriveItemOnWeb,
  runNativeDriveAction,
  editDriveFileAsync,
};
