import { app, BrowserWindow } from 'electron';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { isPreloaded } from '../windows/PreloadedWindows';

/**
 * Called after the last editor has closed. Returns the user to the place where the capture began: this app or another
 * program.
 */
export function returnFromEditors(restoreOwed: boolean, main: BrowserWindow | null, platform = process.platform): void {
  const windows = BrowserWindow.getAllWindows().filter((win) => !win.isDestroyed() && !isPreloaded(win));
  if (restoreOwed) restoreWindow(windows);
  else if (platform === 'darwin') stepBack(windows, main);
}

function restoreWindow(windows: BrowserWindow[]): void {
  hostLog.info('[screencapture:editor] close — capture began on screen, may restore');
  if (windows.some((win) => win.isVisible() && !win.isMinimized())) return;
  const win = windows.find((each) => each.isMinimized()) ?? windows.find((each) => !each.isVisible());
  if (!win) return;
  const wasMinimized = win.isMinimized();
  hostLog.info('[screencapture:editor] restoring a window after editor close', { windowId: win.id, wasMinimized });
  traceWindowRaise('capture:editor-close:restore-window', win);
  if (wasMinimized) win.restore();
  win.show();
  win.focus();
}

/**
 * Called when the last editor closes and the captures began in another program. macOS would then show one of this app's
 * windows instead of that program. Hides the main window, and the whole app if none of its other windows is visible.
 */
function stepBack(windows: BrowserWindow[], main: BrowserWindow | null): void {
  const hidingMainWindow = main?.isVisible() === true;
  const otherWindowsVisible = windows.some((win) => win !== main && win.isVisible());
  const hidingApp = !otherWindowsVisible;
  hostLog.info('[screencapture:editor] close — the app was not frontmost when the editor opened, not restoring', {
    hidingMainWindow,
    hidingApp,
    otherWindowsVisible,
  });
  if (hidingMainWindow) {
    traceWindowRaise('capture:editor-close:hide-main-window', main);
    main.hide();
  }
  if (hidingApp) app.hide();
}
