import type { Drive } from '../state/driveState';
import type { FolderChoice, TargetFolder } from './folderChoice';

export interface DriveFolderPickerProps {
  /** In the order in which they are offered. */
  drives: Drive[];
  initialDriveId: string | null;
  /** Files can be chosen, not only folders. */
  fileMode?: boolean;
  excludedId?: string;
  /** Only a place in this drive can be chosen. */
  sameDriveId?: string;
  onChange: (choice: FolderChoice) => void;
  onFolder?: (folder: TargetFolder | null) => void;
}

/* Not built yet: draws nothing. */
export function DriveFolderPicker(_props: DriveFolderPickerProps) {
  return null;
}
