import type { BrowserWindow } from 'electron';

interface Options {
  /** Keeps the window out of screenshots and recordings. */
  protect?: boolean;
}

/** Keeps a window above all others, on every workspace and over full-screen windows. */
export function holdAboveAll(win: BrowserWindow, { protect = false }: Options = {}): void {
  win.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
  win.setAlwaysOnTop(true, 'screen-saver', 1);
  if (protect) win.setContentProtection(true);
}
