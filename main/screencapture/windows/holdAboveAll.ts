import type { BrowserWindow } from 'electron';

interface Options {
  /** Leaves the window out of stills and recordings. */
  protect?: boolean;
}

/** Keeps a floating window in sight: over every other, on every workspace and over full-screen windows. */
export function holdAboveAll(win: BrowserWindow, { protect = false }: Options = {}): void {
  win.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
  win.setAlwaysOnTop(true, 'screen-saver', 1);
  if (protect) win.setContentProtection(true);
}
