import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { hostState } from './hostState';
import { keepRoom } from './keepRoom';
import { prepareProcess } from './prepareProcess';

/**
 * Electron contains Chromium. Our own implementation in `desktop/` runs Chromium as a separate process, which takes
 * time to start.
 */
interface WithBrowserApart extends NodeJS.EventEmitter {
  startBrowser?(): void;
}

/**
 * Prepares the process before Chromium starts. Returns false when the app is already running and this launch must end.
 */
export function beginHost(): boolean {
  prepareProcess();
  // The app is already running. This second launch passes its arguments to the first one and quits, before the lines
  // below can touch the first one's files.
  if (!app.requestSingleInstanceLock()) {
    app.quit();
    return false;
  }
  hostState.hasRunBefore = existsSync(join(app.getPath('userData'), 'Local Storage'));
  keepRoom();
  const shell: WithBrowserApart = app;
  shell.startBrowser?.();
  return true;
}
