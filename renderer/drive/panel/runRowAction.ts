import { flushSync } from 'react-dom';
import { blockTyping } from '../../foundation/inputGuard/writing';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { fetchDriveItem } from '../browsing/driveDetails';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { newRequestId } from '../browsing/newRequestId';
import { startDriveSendToChat } from '../chat/sendToChats';
import { isSameSubject } from '../files/driveAccess';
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
import { menuButtonOf, returnFocus } from './useDriveDetails';

type Command = (item: DriveItem) => AppThunk<Promise<void>>;

/** Actions that don't open a `DriveDialog`. */
const commands: Partial<Record<DriveActionId, Command>> = {
  download: (item) => (item.kind === 'folder' ? startDriveZipAsync([item]) : downloadDriveFilesAsync([item])),
  copy_link: copyDriveLinkAsync,
  open_web: openDriveItemOnWeb,
  edit_local: editDriveFileAsync,
  send_to_chat: startDriveSendToChat,
};

const dialogs: Partial<Record<DriveActionId, DriveDialog>> = {
  move_trash: 'trash',
  share: 'share',
  versions: 'versions',
  rename: 'rename',
  move: 'move',
  copy: 'copy',
};

/**
 * True for actions that need no data from the server, so they run at once. After a delay, they could overwrite the
 * clipboard or interrupt the user's typing.
 */
const isKnown = (action: DriveActionId, { url }: DriveItem): boolean =>
  action === 'send_to_chat' || ((action === 'copy_link' || action === 'open_web') && Boolean(url));

const isSamePlace = (one: DriveState, other: DriveState) =>
  one.account === other.account &&
  one.location === other.location &&
  one.view === other.view &&
  one.dialog === other.dialog;

const isOffered = (state: RootState, item: DriveItem, action: DriveActionId): boolean =>
  driveItemActions(item, driveActionAccess(state))
    .flat()
    .some(({ id, disabled }) => id === action && !disabled);

/** Asks the server whether the action of an open dialog is still allowed. If not, closes the dialog. */
const checkDialogItem =
  (item: DriveItem, action: DriveActionId): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    // Once the user has confirmed the dialog, the result of this check is ignored. The server then decides whether the
    // change is allowed.
    const isAwaited = () => {
      const { drive } = getState();
      return drive.account === before.account && isSameSubject(drive, before) && !drive.busy;
    };
    let isStillOffered = false;
    try {
      const fresh = await dispatch(fetchDriveItem(item.drive_id, item.id));
      if (!isAwaited()) return;
      dispatch(driveActions.itemUpdated(fresh));
      isStillOffered = isOffered(getState(), fresh, action);
    } catch (failure) {
      // When the server is unreachable, the dialog stays open. It shows an error if the user then confirms the action.
      isStillOffered = !toDriveApiError(failure).isGone;
    }
    if (isStillOffered || !isAwaited()) return;
    // The list may still show the item, although a colleague has deleted it.
    await dispatch(loadDriveLocationAsync());
    if (!isAwaited()) return;
    // The keyboard focus must return to the list before `blockTyping`, which would prevent it.
    flushSync(() => void dispatch(driveActions.dialogChanged(null)));
    returnFocus(menuButtonOf(item));
    blockTyping();
    dispatch(driveActions.actionFailed(driveText('action_unavailable')));
  };

/**
 * Runs an action for an item. From the menu of a row, actions such as a download first load the item again, in case it
 * has changed. Stops if the user has gone elsewhere meanwhile, or if `isWanted` returns false, because they have started
 * another action. Downloads and files to edit don't stop.
 */
export const runRowAction =
  (item: DriveItem, action: DriveActionId, fromRow: boolean, isWanted: () => boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    // These actions continue outside the app, so the user can open another folder or file meanwhile.
    const isOutside = action === 'download' || action === 'edit_local';
    const isAwaited = () => {
      const { drive } = getState();
      if (isOutside) return drive.account === before.account;
      return isWanted() && isSamePlace(drive, before) && (!fromRow || drive.detailRequest === before.detailRequest);
    };
    const dialog = dialogs[action];
    // An item can't be loaded again when it is in the trash, or while the user is offline. The action then uses the
    // data that is already loaded. "Edit on this computer" always loads the item, because this also renews an expired
    // session, which the host can't do itself.
    const isRead = fromRow || action === 'edit_local';
    const canRead = isRead && !item.deleted_at && driveActionAccess(getState()).online;
    try {
      const isReadFirst = canRead && !dialog && !isKnown(action, item);
      const subject = isReadFirst ? await dispatch(fetchDriveItem(item.drive_id, item.id)) : item;
      if (!isAwaited()) return;
      if (isReadFirst) dispatch(driveActions.itemUpdated(subject));
      if (!isOffered(getState(), subject, action)) {
        dispatch(driveActions.actionFailed(driveText('action_unavailable')));
        await dispatch(loadDriveLocationAsync());
        return;
      }
      const command = commands[action];
      if (command) {
        await dispatch(command(subject));
        return;
      }
      if (fromRow) {
        // Dialogs work on the item in the details pane. The item is therefore put there first, without showing the
        // pane.
        const requestId = newRequestId();
        dispatch(driveActions.detailStarted({ item: subject, requestId, reveal: false }));
        dispatch(driveActions.detailLoaded({ item: subject, requestId }));
      }
      if (!dialog) {
        await dispatch(runDriveActionAsync('restore'));
        return;
      }
      void dispatch(openDriveDialogAsync(dialog));
      if (canRead) void dispatch(checkDialogItem(subject, action));
    } catch (failure) {
      const { message } = toDriveApiError(failure);
      if (isAwaited()) dispatch(driveActions.requestFailed({ reading: 'items', message }));
    }
  };
