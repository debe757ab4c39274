import { canEditRole } from '../state/driveRules';
import type { Drive, DriveItem } from '../state/driveState';

export interface FolderChoice {
  driveId: string;
  /** The target folder. Null for the root of the drive. */
  parentId: string | null;
  item: DriveItem | null;
  allowed: boolean;
}

export interface TargetFolder {
  id: string;
  name: string;
  /** Names of the parent folders, separated by slashes. Empty at the top level. */
  path: string;
}

export interface PickerPlace {
  /** The selected drive, or `SHARED_COLLECTION` for the list of shared items. */
  driveId: string;
  /** The path from the root of the drive to the open folder. Empty at the root. */
  folders: DriveItem[];
  selected: DriveItem | null;
}

export interface ChoiceRules {
  drives: Drive[];
  fileMode?: boolean;
  excludedId?: string;
  sameDriveId?: string;
}

/** Returns the selected folder, or the open folder if none is selected. Undefined for the root of the drive. */
const targetOf = ({ folders, selected }: PickerPlace) => (selected?.kind === 'folder' ? selected : folders.at(-1));

/** Returns the user's current choice. They can't confirm it while the folder is loading, or when loading has failed. */
export function folderChoice(place: PickerPlace, rules: ChoiceRules, isListed: boolean): FolderChoice {
  const { drives, fileMode, excludedId, sameDriveId } = rules;
  const { selected } = place;
  const target = targetOf(place);
  const driveId = selected?.drive_id ?? target?.drive_id ?? place.driveId;
  const role = target?.role ?? drives.find(({ id }) => id === place.driveId)?.role;
  const isTarget = fileMode
    ? selected?.kind === 'file'
    : canEditRole(role) && (target === undefined || target.id !== excludedId);
  const isInPlace = !sameDriveId || driveId === sameDriveId;
  return { driveId, parentId: target?.id ?? null, item: selected, allowed: isListed && isTarget && isInPlace };
}

export function targetFolder(place: PickerPlace): TargetFolder | null {
  const target = targetOf(place);
  if (!target) return null;
  const above = target === place.selected ? place.folders : place.folders.slice(0, -1);
  return { id: target.id, name: target.name, path: above.map(({ name }) => name).join('/') };
}

/** Opens a folder. If the folder is already in the path, returns to it. */
export function openInPicker({ driveId, folders }: PickerPlace, folder: DriveItem): PickerPlace {
  const known = folders.findIndex(({ id, drive_id }) => id === folder.id && drive_id === folder.drive_id);
  return { driveId, folders: known < 0 ? [...folders, folder] : folders.slice(0, known + 1), selected: null };
}
