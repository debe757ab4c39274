/**
 * Describes what the duplicates view is handed: flags for what is allowed or under way, and
 * callbacks that name files by ID and groups by key.
 */
export interface DuplicatesCommands {
  onTick: (fileId: string, ticked: boolean) => void;
  onKeep: (groupKey: string, fileId: string) => void;
  onDismiss: (groupKey: string) => void;
  onPreview: (fileId: string, name: string) => void;
  onMove: () => void;
  onClose: () => void;
  onScanAgain: () => void;
  /** Closes the list of skipped files. */
  onDone: () => void;
  onUndo: () => void;
}

export interface DuplicatesAccess {
  canTrash: boolean;
  canDismiss: boolean;
  trashing: boolean;
  online: boolean;
  commands: DuplicatesCommands;
}
