/*
 * Gives the shortcuts the actions that they can trigger, and keeps the tray menu and the
 * application menu in step with them.
 */
import { ensureMainWindow, showMainWindow } from '../mainWindow/showMainWindow';
import { rebuildApplicationMenu } from '../menus/applicationMenu';
import { refreshTrayMenu } from '../menus/trayMenu';
import { setShortcutsChangedListener } from '../shortcuts/applyShortcuts';
import { setShortcutHost } from '../shortcuts/fireShortcut';
import { installShortcutHandlers } from '../shortcuts/installShortcutHandlers';
import { dispatchRecordingCommand } from './hostFeatures';
import { hostState, sendToRenderer } from './hostState';

export function installShortcuts(): void {
  // The menus show the shortcuts, so they are updated after each change.
  setShortcutsChangedListener(() => {
    refreshTrayMenu();
    rebuildApplicationMenu();
  });
  setShortcutHost({
    showMainWindow,
    ensureMainWindow,
    sendToRenderer,
    dispatchRecordingCommand,
    // `quickNote` is read at each press, so `installNoteFeatures` may also run later. Until then,
    // the shortcut does nothing.
    toggleQuickNote: (source) => hostState.quickNote?.toggle(source),
  });
  installShortcutHandlers();
}
