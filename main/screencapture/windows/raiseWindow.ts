import type { BrowserWindow } from 'electron';

/** Brings a window to the front, even if it is minimised or hidden. */
export function raiseWindow(win: BrowserWindow | null): void {
  if (!win || win.isDestroyed()) return;
  if (win.isMinimized()) win.restore();
  win.show();
  win.focus();
}
