import type { BrowserWindow } from 'electron';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { getMainWindow, hostState } from '../startup/hostState';

function liveMainWindow(): BrowserWindow | null {
  const win = getMainWindow();
  return win && !win.isDestroyed() ? win : null;
}

/** Brings the main window to the front. `source` names the caller in the log. */
export function showMainWindow(source = 'unknown'): void {
  try {
    traceWindowRaise('showMainWindow', getMainWindow(), { source });
    const win = liveMainWindow();
    if (!win) {
      recreate('showMainWindow');
      return;
    }
    // Some window managers raise a window only if it was set to stay on top for a moment.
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

/**
 * Returns true when the main window exists. Otherwise creates it and returns false, because its page can't take
 * commands yet.
 */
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
  // Before the app is ready, Electron can't create windows. `startHost` creates the main window later.
  if (!hostState.isReady) return;
  hostLog.info(`[${asker}]: no live window — recreating`);
  hostState.createMainWindow();
}
