/*
 * Passes each change of the screen recording state to the shortcuts, the update hold and the tray
 * menu, and refreshes the editor's menu items whenever a window gains or loses focus.
 */
import { app } from 'electron';
import { refreshEditorMenuItems } from '../menus/editorMenu';
import { setClipsRecording } from '../menus/trayMenuState';
import { setScreenRecordingLive } from '../shortcuts/applyShortcuts';
import { refreshUpdateHold } from '../updates/updateHold';
import {
  getFocusedSession,
  installClipboardHandlers,
  installScreencaptureHandlers,
  setScreenRecordingStateListener,
} from './hostFeatures';
import { getMainWindow } from './hostState';

export function installCaptureFeatures(): void {
  setScreenRecordingStateListener((recording) => {
    setScreenRecordingLive(recording);
    refreshUpdateHold();
    setClipsRecording(recording);
  });
  installClipboardHandlers();
  installScreencaptureHandlers(getMainWindow);

  const refreshEditorItems = () => refreshEditorMenuItems(getFocusedSession);
  app.on('browser-window-focus', refreshEditorItems);
  app.on('browser-window-blur', refreshEditorItems);
  // Sets the items once at startup, because the two listeners run only when the focus next
  // changes.
  refreshEditorItems();
}
