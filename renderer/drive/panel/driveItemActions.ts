/*
 * Decides which menu actions a user gets for a file or folder. `driveActionAccess` reduces the
 * store, the build and the app settings to six flags. `driveItemActions` combines these with the
 * item's kind, role, scan result and trash state. Nothing is remembered between calls, so the
 * result must be computed again when the state changes.
 */
import { hasEditableExtension } from '../../../common/editableFiles';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';
import { canEditRole, isManagerRole, isScanBlocked } from '../state/driveRules';
import type { DriveItem } from '../state/driveState';

export type DriveActionId =
  | 'preview'
  | 'download'
  | 'copy_link'
  | 'restore'
  | 'share'
  | 'send_to_chat'
  | 'edit_local'
  | 'versions'
  | 'open_web'
  | 'rename'
  | 'move'
  | 'copy'
  | 'move_trash';

/** An action for an item. Its label is `driveText(id)`. */
export interface DriveAction {
  id: DriveActionId;
  /** Icon name for `DriveIcon`. */
  icon: string;
  disabled?: boolean;
  danger?: boolean;
}

/**
 * Which actions the connection, the build and the company's settings allow. The user's role for an item can restrict
 * them further.
 */
export interface DriveActionAccess {
  online: boolean;
  write: boolean;
  destructive: boolean;
  edit: boolean;
  chat: boolean;
  zip: boolean;
}

/**
 * Without a loaded config, `can` is undefined and each flag based on it is false. The connection
 * works the other way round: only an explicit false counts as offline.
 */
export function driveActionAccess({ navigation, drive }: RootState): DriveActionAccess {
  const can = drive.config?.capabilities;
  const { useDriveEdit, useDriveChat } = AppNav.Get();
  return {
    online: navigation.isOnline !== false,
    write: can?.write === true,
    destructive: can?.destructive === true,
    edit: isDesktopBuild && useDriveEdit && can?.edit === true,
    chat: useDriveChat && can?.chat === true,
    zip: isDesktopBuild && can?.zip_download === true,
  };
}

/** Returns the actions that the user can run on an item, in five groups. Some of the groups can be empty. */
export function driveItemActions(item: DriveItem, access: DriveActionAccess): DriveAction[][] {
  const { online, destructive, edit, chat, zip } = access;
  const isFile = item.kind === 'file';
  const isLive = !item.deleted_at;
  const isReadable = isLive && !isScanBlocked(item);
  const canChange = online && access.write;
  // Takes connection, write access, trash state and role together. An editor who is offline gets
  // false, and so no rename, move or trash.
  const canEdit = canChange && isLive && canEditRole(item.role);
  // A file needs a finished scan and is blocked only by an explicit `can_download: false`; a
  // missing value allows it. A folder can only be downloaded as a zip.
  const canDownload = isFile ? isDesktopBuild && isReadable && item.can_download !== false : isLive && zip;

  // Gives a list of one or no action, so that spreading it adds nothing when the action isn't
  // offered.
  const action = (isOffered: boolean, id: DriveActionId, icon: string, more: Partial<DriveAction> = {}) =>
    isOffered ? [{ id, icon, ...more }] : [];
  // Groups keep their places even when empty. A restorable item in the trash, with write access,
  // gives `restore` in the first and `open_web` in the third; the other three are empty.
  return [
    [
      ...action(isFile && isReadable && online, 'preview', 'eye', { disabled: item.can_preview === false }),
      ...action(canDownload && online, 'download', 'arrow-down-to-line'),
      ...action(isLive, 'copy_link', 'link', { disabled: !online && !item.url }),
      ...action(!isLive && item.restorable === true && canChange, 'restore', 'arrow-rotate-left'),
    ],
    [
      ...action(canChange && isLive && isManagerRole(item.role), 'share', 'users'),
      ...action(chat && online && isLive && isFile, 'send_to_chat', 'paper-plane'),
    ],
    [
      ...action(
        canEdit && isReadable && edit && isFile && hasEditableExtension(item.name),
        'edit_local',
        'pen-to-square',
      ),
      ...action(isLive && isFile && online, 'versions', 'clock-rotate-left'),
      ...action(true, 'open_web', 'arrow-up-right-from-square', { disabled: !online }),
    ],
    [
      ...action(canEdit, 'rename', 'pen'),
      ...action(canEdit, 'move', 'folder-arrow-up'),
      ...action(canChange && isReadable, 'copy', 'copy'),
    ],
    action(canEdit && destructive, 'move_trash', 'trash-can', { danger: true }),
  ];
}
