import { AppNav } from '../../foundation/session/AppNav';
import { type DriveItemPage, type DriveState, driveLocationKey } from './driveState';

/** True when drive files can be sent to chats. */
export const selectDriveInChats = ({ gate, config }: DriveState): boolean => {
  const { useDrive, useDriveChat } = AppNav.Get();
  return useDrive && useDriveChat && gate === 'ready' && config?.capabilities.chat === true;
};

export const selectCanSaveToDrive = (state: DriveState): boolean =>
  selectDriveInChats(state) && state.config?.capabilities.write === true;

/** Returns the current listing. Undefined until it has been loaded. */
export const selectDrivePage = ({ pages, location }: DriveState): DriveItemPage | undefined =>
  pages[driveLocationKey(location)];

/**
 * Returns the user's role in the current folder. Null when the role is unknown, or when something other than a folder
 * is shown.
 */
export function selectFolderRole(state: DriveState): string | null {
  const { location, locationDenied, drives, currentFolder, pages, detail } = state;
  const { driveId, parentId } = location;
  if (location.kind !== 'folder' || locationDenied) return null;
  if (!parentId) return drives.find(({ id }) => id === driveId)?.role ?? null;
  const isFolder = (item: { id: string; drive_id: string }) => item.id === parentId && item.drive_id === driveId;
  if (currentFolder?.role && isFolder(currentFolder)) return currentFolder.role;
  for (const { items } of Object.values(pages)) {
    const role = items.find(isFolder)?.role;
    if (role) return role;
  }
  return (detail && isFolder(detail) && detail.role) || null;
}

const noNames: string[] = [];

/**
 * Returns the names of the subfolders in the folder that is being tidied up. A new folder can't have the same name as
 * one of them.
 */
export function selectTidyFolderNames({ tidy, pages }: DriveState): string[] {
  if (!tidy.folder) return noNames;
  const { driveId, parentId } = tidy.folder;
  const page = pages[driveLocationKey({ kind: 'folder', driveId, parentId, query: '', mode: 'names' })];
  if (!page) return noNames;
  return page.items.filter(({ kind, deleted_at }) => kind === 'folder' && !deleted_at).map(({ name }) => name);
}
