import type { BrowserWindow } from 'electron';

interface Options {
  /** Keeps the window out of screenshots and recordings, except on Linux. */
  protect?: boolean;
}

export function keepAlwaysOnTop(win: BrowserWindow, { protect = false }: Options = {}): void {
  win.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
  win.setAlwaysOnTop(true, 'screen-saver', 1);
  if (protect) win.setContentProtection(true);
}
