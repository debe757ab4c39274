/** What a person does with the copies that were found. */
export interface DuplicatesCommands {
  onTick: (fileId: string, ticked: boolean) => void;
  onKeep: (groupKey: string, fileId: string) => void;
  onDismiss: (groupKey: string) => void;
  onPreview: (fileId: string, name: string) => void;
  onMove: () => void;
  onClose: () => void;
  onScanAgain: () => void;
  /** Leaves the list of what was skipped. */
  onDone: () => void;
  onUndo: () => void;
}

/** What they may do of that, at this moment. */
export interface DuplicatesAccess {
  canTrash: boolean;
  canDismiss: boolean;
  trashing: boolean;
  online: boolean;
  commands: DuplicatesCommands;
}
