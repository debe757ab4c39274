import { app, BrowserWindow } from 'electron';
import { windowIconPath } from '../../applicationIcons';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { stackOf } from '../../guarded';
import { hostLog } from '../../hostLog';
import { resourcesFolder } from '../../startup/hostPaths';
import { clearCaptureHandoff } from '../focus/captureFocus';
import { resolveCaptureBridgePath } from '../resolveCaptureBridgePath';
import { loadSidePage } from '../windows/loadSidePage';
import { logPage } from '../windows/logPage';

export const SMALLEST = { width: 720, height: 480 };

/** An ordinary window with the editor's page; it comes to the front once there is something to see. */
export function createEditorWindow(position: { x: number; y: number } | null): BrowserWindow {
  const win = new BrowserWindow({
    width: 1200,
    height: 820,
    minWidth: SMALLEST.width,
    minHeight: SMALLEST.height,
    ...position,
    show: false,
    title: 'Annotation Editor',
    icon: windowIconPath(resourcesFolder),
    backgroundColor: '#ffffff',
    webPreferences: {
      preload: resolveCaptureBridgePath('clipsEditor.js'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      // Exports go on while the person works elsewhere.
      backgroundThrottling: false,
    },
  });
  logPage(win, '[screencapture:editor]', '[screencapture:editor:renderer] console');
  win.once('ready-to-show', () => bringToFront(win));
  loadSidePage(win, 'clips-editor').catch((error) => {
    hostLog.error(`[screencapture:editor] page could not be loaded: ${stackOf(error)}`);
  });
  return win;
}

function bringToFront(win: BrowserWindow): void {
  clearCaptureHandoff();
  if (win.isDestroyed()) return;
  traceWindowRaise('capture:editor:bringToFront', win);
  if (!win.isVisible()) win.show();
  win.moveTop();
  win.focus();
  if (process.platform === 'darwin') app.focus({ steal: true });
}
