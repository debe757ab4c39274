/** Called when the user clicks or ticks something. */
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

/** What the user may do at the moment. */
export interface DuplicatesAccess {
  canTrash: boolean;
  canDismiss: boolean;
  trashing: boolean;
  online: boolean;
  commands: DuplicatesCommands;
}
