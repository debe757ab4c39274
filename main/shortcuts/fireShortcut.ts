export interface ShortcutHost {
  showMainWindow(source?: string): void;
  ensureMainWindow(): boolean;
  sendToRenderer(channel: string, ...values: unknown[]): void;
  dispatchRecordingCommand(command: string): boolean;
  toggleQuickNote(source: string): void;
}

export function setShortcutHost(_hooks: ShortcutHost): void {}
