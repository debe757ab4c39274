import { canEditRole } from '../state/driveRules';
import type { Drive, DriveItem } from '../state/driveState';

export interface FolderChoice {
  driveId: string;
  /** The target folder; null is the drive's root. */
  parentId: string | null;
  /** What is selected in the list. */
  item: DriveItem | null;
  allowed: boolean;
}

export interface TargetFolder {
  id: string;
  name: string;
  /** The folders above it, with slashes; empty at the top level. */
  path: string;
}

/** Where a picker stands. */
export interface PickerPlace {
  /** The drive chosen at the top, or what is shared. */
  driveId: string;
  /** The way from its root to the folder that is listed. */
  folders: DriveItem[];
  selected: DriveItem | null;
}

/** What can be chosen there. */
export interface ChoiceRules {
  drives: Drive[];
  fileMode?: boolean;
  excludedId?: string;
  sameDriveId?: string;
}

/** The selected folder, else the one that is listed; none is the drive's root. */
const targetOf = ({ folders, selected }: PickerPlace) => (selected?.kind === 'folder' ? selected : folders.at(-1));

/** What the person has chosen so far. What isn't read, or not to its end, can't be chosen. */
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

/** A folder that lies on the way already is gone back to. */
export function openInPicker({ driveId, folders }: PickerPlace, folder: DriveItem): PickerPlace {
  const known = folders.findIndex(({ id, drive_id }) => id === folder.id && drive_id === folder.drive_id);
  return { driveId, folders: known < 0 ? [...folders, folder] : folders.slice(0, known + 1), selected: null };
}
