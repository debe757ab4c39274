/*
 * Supplies the commands that the drive panel's model offers to its views. `drivePanelCommands`
 * maps each one to a dispatch, a native call or a small helper. The thunks before it handle what
 * takes several steps: refreshing, paging, choosing a kind of download, retrying a transfer and
 * uploading a version. The store is the only state they share, so those that wait for an answer
 * check afterwards whether it still fits.
 */
import type { SaveAsTarget, TransferRow, WorkingCopy } from '../../../common/driveHostRecords';
import { recordUserAction } from '../../foundation/inputGuard/pointerActivity';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { openTenantWebPage } from '../../links/openLink';
import { fetchDriveItem } from '../browsing/driveDetails';
import {
  clearDriveSearchAsync,
  loadDrivesAsync,
  moveDriveHistoryAsync,
  openDriveCollectionAsync,
  openFolderAsync,
  openMyDriveAsync,
  searchDriveAsync,
} from '../browsing/driveNavigation';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { openDriveLinkAsync } from '../browsing/openDriveLinkAsync';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import { followAttachmentSaveAsync, openSaveToDrivePicker } from '../chat/saveAttachments';
import { startDriveSendToChat } from '../chat/sendToChats';
import { refreshDriveConfigAsync, reloadDriveConfigAsync } from '../config/loadDriveConfig';
import { openDriveDuplicatesAsync } from '../duplicates/duplicatesActions';
import { removeUploadedCopyAsync } from '../duplicates/uploadCopies';
import { changeDriveAccessAsync, loadDriveAccessAsync, searchDrivePeopleAsync } from '../files/driveAccess';
import { runDriveActionAsync } from '../files/driveFileActions';
import {
  copyDriveLinkAsync,
  downloadDriveFilesAsync,
  editDriveFileAsync,
  openDriveItemOnWeb,
  runInBackground,
  runNativeDriveAction,
} from '../files/driveItemCommands';
import { driveNative } from '../native/driveNative';
import { beginDriveWork } from '../state/beginDriveWork';
import { areDrivesLoaded, canListLocation } from '../state/driveRules';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import { openDriveTidyAsync } from '../tidy/tidyActions';
import { cancelDriveZipAsync, dismissDriveZipAsync, startDriveZipAsync } from '../zips/driveZipActions';
import { revealDriveZipAsync, saveDriveZipAsync } from '../zips/saveDriveZipAsync';
import { driveActionAccess } from './driveItemActions';
import type { DrivePanelModel } from './drivePanelModel';
import { openDriveDialogAsync } from './openDriveDialogAsync';
import { openInitialFolderAsync } from './openInitialFolderAsync';

/** Reloads the user's rights, which colleagues may have changed: the shared drives, and the role in the open folder. */
const reloadRightsAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  // Not awaited, so the drives load alongside the request for the folder.
  void dispatch(loadDrivesAsync());
  const { currentFolder } = getState().drive;
  if (!currentFolder) return;
  // Taken before the request, so that `isCurrent` can tell afterwards whether the answer still
  // applies. Without it, a late answer could update a state that has moved on.
  const { isCurrent } = beginDriveWork(getState);
  // A failed request counts as null, which leaves the role as it was.
  const folder = await dispatch(fetchDriveItem(currentFolder.drive_id, currentFolder.id)).catch(() => null);
  if (folder && isCurrent()) dispatch(driveActions.itemUpdated(folder));
};

const refreshAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  void dispatch(refreshDriveConfigAsync());
  const { drive } = getState();
  // Holds false or the promise of a request that is already running. It is awaited only further
  // down, so the listing and the initial folder can load side by side.
  const listing = canListLocation(drive.location) && dispatch(loadDriveLocationAsync(1, recordUserAction));
  // Needed in two cases: there is no location to list yet, or the drives are missing because an
  // earlier request failed. `drive` was read before the requests began, so the check isn't
  // affected by their answers.
  if (!listing || !areDrivesLoaded(drive)) await dispatch(openInitialFolderAsync());
  // Waiting for the listing matters for the next check, which reads the error that it may have
  // left. If `listing` is false, this does nothing.
  await listing;
  // After an error, a second one would say the same.
  if (!getState().drive.error) await dispatch(reloadRightsAsync());
};

const loadMoreAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { drive } = getState();
  const page = selectDrivePage(drive)?.pagination.page;
  // Without a loaded page there is nothing to continue. While a request runs, the call is ignored,
  // so that scrolling on doesn't ask for the same page twice. With page 2 loaded, it asks for page
  // 3.
  if (page && !drive.loading) await dispatch(loadDriveLocationAsync(page + 1));
};

const downloadAsync =
  (items: Parameters<DrivePanelModel['download']>[0]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const files = items.filter(({ kind }) => kind === 'file');
    // The second comparison is true as soon as a folder is among the items. One file gives 1 > 1
    // and 1 < 1, so it is downloaded directly; two files or a single folder (0 < 1) become a zip.
    // When zips aren't allowed, only the files are downloaded and folders are left out.
    const isZip = driveActionAccess(getState()).zip && (files.length > 1 || files.length < items.length);
    await dispatch(isZip ? startDriveZipAsync(items) : downloadDriveFilesAsync(files));
  };

const retryTransferAsync =
  (row: TransferRow | RemoteTransfer): AppThunk<Promise<void>> =>
  async (dispatch) => {
    // Only remote transfers have a `source`. Rows without one belong to the native side, which can
    // retry them by id.
    if (!('source' in row)) return dispatch(runInBackground(() => driveNative.retry(row.id)));
    const { messageId, attachmentId, token } = row.source;
    // With a token, the save is already known and only needs to be followed. Without one, the user
    // picks the destination again, for this one attachment.
    if (token) return dispatch(followAttachmentSaveAsync(row, token));
    const files = [{ id: attachmentId, name: row.name, size: row.size }];
    return dispatch(openSaveToDrivePicker({ kind: 'save', messageId, files }));
  };

/**
 * Uploads a working copy and closes the dialog. If the upload fails, the dialog stays open, with the error and the
 * user's note.
 */
const uploadVersionAsync =
  (copyId: string, note: string, force = false, saveAs: SaveAsTarget | null = null): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    // Remembers the situation at the start, to be compared once the upload has ended.
    const { account, dialog, accessGeneration } = getState().drive;
    // False if the user has meanwhile closed the dialog, opened another one or changed the
    // account. The finished upload must then leave the current dialog alone.
    const isOpen = () => {
      const { drive } = getState();
      return drive.account === account && drive.dialog === dialog && drive.accessGeneration === accessGeneration;
    };
    // A failure ends up in `actionError` instead of reaching the caller.
    return dispatch(
      runNativeDriveAction(async () => {
        // If this rejects, the next line is skipped, and that is what keeps the dialog open.
        await driveNative.uploadVersion(copyId, note, force, saveAs);
        if (isOpen()) dispatch(driveActions.dialogChanged(null));
      }),
    );
  };

const openLatest =
  ({ driveId, itemId }: WorkingCopy): AppThunk =>
  (_dispatch, getState) => {
    const { domain, sessionId } = getState().auth;
    // The ids are encoded so that a character such as a slash can't change the structure of the
    // path.
    const path = `/apps/drive/drives/${encodeURIComponent(driveId)}/items/${encodeURIComponent(itemId)}`;
    openTenantWebPage(path, domain, sessionId);
  };

/** The commands read the current state whenever they run, so they need to be created only once. */
export const drivePanelCommands = (dispatch: AppDispatch) =>
  ({
    // The folder is selected before it opens, so that it is still selected when the user returns to the current list.
    folder(folder) {
      dispatch(driveActions.selectionChanged([folder.id]));
      return dispatch(openFolderAsync(folder.drive_id, folder, folder.name));
    },
    myDrive: () => dispatch(openMyDriveAsync()),
    drive: (driveId, name) => dispatch(openFolderAsync(driveId, null, name)),
    collection: (kind, driveId) => dispatch(openDriveCollectionAsync(kind, driveId)),
    // `void` drops what `dispatch` returns, so callers get no result to rely on.
    view: (view) => void dispatch(driveActions.viewChanged(view)),
    history: (direction) => dispatch(moveDriveHistoryAsync(direction)),
    clearSearch: () => dispatch(clearDriveSearchAsync()),
    search: (text, mode) => dispatch(searchDriveAsync(text, mode)),
    refresh: () => dispatch(refreshAsync()),
    more: () => dispatch(loadMoreAsync()),
    // The page number is read when the command runs: with page 1 loaded, it requests page 2.
    moreDrives: () => dispatch((_dispatch, getState) => dispatch(loadDrivesAsync(getState().drive.drivesPage + 1))),
    retryBootstrap: () => dispatch(reloadDriveConfigAsync()),

    // The thunk's promise is dropped, so a caller can't wait until the dialog is ready.
    dialog: (dialog) => void dispatch(openDriveDialogAsync(dialog)),
    manage: (action, options) => dispatch(runDriveActionAsync(action, options)),
    access: (change) => dispatch(changeDriveAccessAsync(change)),
    searchPeople: (text) => dispatch(searchDrivePeopleAsync(text)),
    // The name of the state field is built from `list`, so each list needs a matching field that
    // ends in `Page`. Renaming such a field breaks this command.
    moreAccess: (list) =>
      dispatch((_dispatch, getState) => dispatch(loadDriveAccessAsync(list, getState().drive[`${list}Page`] + 1))),

    upload: (folders = false) =>
      dispatch((_dispatch, getState) => {
        // The destination is read at the moment of the call, so the upload goes to the folder that
        // is open then. It is passed along and doesn't change if the user moves on while choosing
        // files.
        const { driveId, parentId } = getState().drive.location;
        return dispatch(runInBackground(() => driveNative.pick({ driveId, parentId }, folders)));
      }),
    download: (items) => dispatch(downloadAsync(items)),
    copyLink: (item) => dispatch(copyDriveLinkAsync(item)),
    web: (item) => dispatch(openDriveItemOnWeb(item)),
    edit: (item) => dispatch(editDriveFileAsync(item)),
    sendToChat: (item) => dispatch(startDriveSendToChat(item)),
    selection: (itemIds) => void dispatch(driveActions.selectionChanged(itemIds)),
    rememberPosition: (position) => void dispatch(driveActions.positionRemembered(position)),
    copyText: copyToClipboard,

    openTidy: () => dispatch(openDriveTidyAsync()),
    openDuplicates: () => dispatch(openDriveDuplicatesAsync()),
    keepBothCopies: (itemId) => void dispatch(driveActions.uploadCopyDismissed(itemId)),
    removeUploadedCopy: (itemId) => dispatch(removeUploadedCopyAsync(itemId)),

    saveZip: (zipId) => dispatch(saveDriveZipAsync(zipId)),
    cancelZip: (zipId) => dispatch(cancelDriveZipAsync(zipId)),
    removeZip: (zipId) => dispatch(dismissDriveZipAsync(zipId)),
    revealZip: (zipId) => dispatch(revealDriveZipAsync(zipId)),

    retryTransfer: (row) => dispatch(retryTransferAsync(row)),
    cancelTransfer: (transferId) => dispatch(runInBackground(() => driveNative.cancel(transferId))),
    async openTransfer({ driveId, itemId }) {
      // A transfer without an item id has no file in the drive to show, so the command does
      // nothing.
      if (itemId) await dispatch(openDriveLinkAsync(driveId, itemId));
    },

    saveCopy: (copyId) => dispatch(runNativeDriveAction(() => driveNative.saveCopy(copyId))),
    discardCopy: (copyId) => dispatch(runNativeDriveAction(() => driveNative.discard(copyId))),
    // Passes on only the arguments it was given, so that the defaults for `force` and `saveAs`
    // still apply.
    uploadVersion: (...choice) => dispatch(uploadVersionAsync(...choice)),
    openLatest: (copy) => void dispatch(openLatest(copy)),
  }) satisfies Partial<DrivePanelModel>;
