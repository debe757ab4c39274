import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { hostState } from './hostState';
import { prepareProcess } from './prepareProcess';
import { reserveDiskSpace } from './reserveDiskSpace';

/**
 * `startBrowser` exists only in `desktop/`, our own implementation of Electron, which runs Chromium as a separate
 * process.
 */
interface WithBrowserApart extends NodeJS.EventEmitter {
  startBrowser?(): void;
}

/**
 * Prepares the process before Chromium starts. Returns false when the app is already running and this launch must end.
 */
export function prepareHost(): boolean {
  prepareProcess();
  // The app is already running. This second launch must quit before it changes the files of the running app.
  if (!app.requestSingleInstanceLock()) {
    app.quit();
    return false;
  }
  hostState.hasRunBefore = existsSync(join(app.getPath('userData'), 'Local Storage'));
  reserveDiskSpace();
  const shell: WithBrowserApart = app;
  shell.startBrowser?.();
  return true;
}
