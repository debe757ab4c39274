import type { DriveItem } from '../state/driveState';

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
