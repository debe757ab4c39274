import type { AppThunk } from '../../foundation/store/store';
import { fetchDriveItem } from '../browsing/driveDetails';
import { newRequestId } from '../browsing/newRequestId';
import { startDriveSendToChat } from '../chat/sendToChats';
import { runDriveActionAsync } from '../files/driveFileActions';
import {
  copyDriveLinkAsync,
  downloadDriveFilesAsync,
  editDriveFileAsync,
  openDriveItemOnWeb,
} from '../files/driveItemCommands';
import { toDriveApiError } from '../service/driveRequest';
import { driveActions } from '../state/driveSlice';
import type { DriveDialog, DriveItem, DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';
import { startDriveZipAsync } from '../zips/driveZipActions';
import { type DriveActionId, driveActionAccess, driveItemActions } from './driveItemActions';
import { openDriveDialogAsync } from './openDriveDialogAsync';

type Command = (item: DriveItem) => AppThunk<Promise<void>>;

/** Actions that are done at once. */
const commands: Partial<Record<DriveActionId, Command>> = {
  download: (item) => (item.kind === 'folder' ? startDriveZipAsync([item]) : downloadDriveFilesAsync([item])),
  copy_link: copyDriveLinkAsync,
  open_web: openDriveItemOnWeb,
  edit_local: editDriveFileAsync,
  send_to_chat: startDriveSendToChat,
};

/** Actions that ask the person first. */
const dialogs: Partial<Record<DriveActionId, DriveDialog>> = {
  move_trash: 'trash',
  share: 'share',
  versions: 'versions',
  rename: 'rename',
  move: 'move',
  copy: 'copy',
};

const isSamePlace = (one: DriveState, other: DriveState) =>
  one.account === other.account &&
  one.location === other.location &&
  one.view === other.view &&
  one.dialog === other.dialog;

/**
 * Runs an action of the table on an item as it is by now: others may have changed it, or what the person may do with it.
 * `isWanted` says whether they have asked for nothing else since.
 */
export const runRowAction =
  (item: DriveItem, action: DriveActionId, fromRow: boolean, isWanted: () => boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    const isAwaited = () => {
      const { drive } = getState();
      return isWanted() && isSamePlace(drive, before) && (!fromRow || drive.detailRequest === before.detailRequest);
    };
    try {
      // The server reads no single items out of the trash, and nothing at all while it can't be reached.
      const canRead = fromRow && !item.deleted_at && driveActionAccess(getState()).online;
      const fresh = canRead ? await dispatch(fetchDriveItem(item.drive_id, item.id)) : item;
      if (!isAwaited()) return;
      if (fromRow) dispatch(driveActions.itemUpdated(fresh));

      const offered = driveItemActions(fresh, driveActionAccess(getState())).flat();
      if (!offered.some(({ id, disabled }) => id === action && !disabled)) {
        dispatch(driveActions.actionFailed(driveText('action_unavailable')));
        return;
      }
      const command = commands[action];
      if (command) {
        await dispatch(command(fresh));
        return;
      }
      if (fromRow) {
        // Dialogs work on the item in the details.
        const requestId = newRequestId();
        dispatch(driveActions.detailStarted({ item: fresh, requestId, reveal: false }));
        dispatch(driveActions.detailLoaded({ item: fresh, requestId }));
      }
      const dialog = dialogs[action];
      if (dialog) await dispatch(openDriveDialogAsync(dialog));
      else await dispatch(runDriveActionAsync('restore'));
    } catch (failure) {
      const { message } = toDriveApiError(failure);
      if (isAwaited()) dispatch(driveActions.readingFailed({ reading: 'items', message }));
    }
  };
