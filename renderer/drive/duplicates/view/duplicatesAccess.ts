/** Callbacks for the controls of the duplicates tool. */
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

/** What the user can do in the duplicates tool at the moment. */
export interface DuplicatesAccess {
  canTrash: boolean;
  canDismiss: boolean;
  trashing: boolean;
  online: boolean;
  commands: DuplicatesCommands;
}
