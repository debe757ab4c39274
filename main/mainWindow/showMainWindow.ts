import type { BrowserWindow } from 'electron';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { getMainWindow, hostState } from '../startup/hostState';

function liveMainWindow(): BrowserWindow | null {
  const win = getMainWindow();
  return win && !win.isDestroyed() ? win : null;
}

/** Brings the main window to the front; `source` tells the window-raise trace who asked. */
export function showMainWindow(source = 'unknown'): void {
  try {
    traceWindowRaise('showMainWindow', getMainWindow(), { source });
    const win = liveMainWindow();
    if (!win) {
      recreate('showMainWindow');
      return;
    }
    // Some window managers only raise a window that was above all others for a moment.
    win.setAlwaysOnTop(true);
    win.setAlwaysOnTop(false);
    if (win.isMinimized()) win.restore();
    if (!win.isVisible()) win.show();
    win.focus();
    hostLog.info('SHOW MAIN WINDOW ');
  } catch (error) {
    hostLog.error(`[showMainWindow] : ${stackOf(error)}`);
  }
}

/** Whether a main window is there to take a command; when there is none, one is made. */
export function ensureMainWindow(): boolean {
  try {
    if (liveMainWindow()) return true;
    traceWindowRaise('ensureMainWindow:recreate');
    recreate('ensureMainWindow');
  } catch (error) {
    hostLog.error(`[ensureMainWindow] : ${stackOf(error)}`);
  }
  return false;
}

function recreate(asker: string): void {
  // Before the application is ready no window can be made, and the first one comes by itself.
  if (!hostState.isReady) return;
  hostLog.info(`[${asker}]: no live window — recreating`);
  hostState.createMainWindow();
}
