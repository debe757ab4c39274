import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { hostState } from './hostState';
import { keepRoom } from './keepRoom';
import { prepareProcess } from './prepareProcess';

/** Electron's browser runs in this process. The one of `desktop/` is a separate process, which takes time to start. */
interface WithBrowserApart extends NodeJS.EventEmitter {
  startBrowser?(): void;
}

/**
 * Prepares the process before the browser starts. Returns false when the app is already running and this launch must
 * end.
 */
export function beginHost(): boolean {
  prepareProcess();
  // A second launch passes its arguments to the running app and quits, before the lines below touch that app's files.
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
