import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { hostState } from './hostState';
import { keepRoom } from './keepRoom';
import { prepareProcess } from './prepareProcess';

/** Electron's browser is this process. That of our desktop layer takes its time to start. */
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
  keepRoom();
  const shell: WithBrowserApart = app;
  shell.startBrowser?.();
  return true;
}
