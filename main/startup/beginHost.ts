import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { eraseDeleted } from '../browserFiles/eraseDeleted';
import { keepRoom } from '../browserFiles/keepRoom';
import { guarded } from '../guarded';
import { hostState } from './hostState';
import { prepareProcess } from './prepareProcess';

/** Electron's browser is this process. That of our desktop layer takes its time to start, and tells when it has gone. */
interface WithBrowserApart extends NodeJS.EventEmitter {
  startBrowser?(): void;
}

/** What must stand before the browser starts. Answers whether this launch goes on. */
export function beginHost(): boolean {
  prepareProcess();
  // A second launch hands over its arguments and ends before it has touched anything that the running one holds.
  if (!app.requestSingleInstanceLock()) {
    app.quit();
    return false;
  }
  hostState.hasRunBefore = existsSync(join(app.getPath('userData'), 'Local Storage'));
  const erase = guarded('[eraseDeleted]', eraseDeleted);
  erase();
  const shell: WithBrowserApart = app;
  shell.on('browser-ended', erase);
  keepRoom();
  shell.startBrowser?.();
  return true;
}
