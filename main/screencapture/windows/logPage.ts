import type { BrowserWindow } from 'electron';
import { hostLog } from '../../hostLog';

/** Writes the messages and errors of a side window to the host's log, because the window has no log of its own. */
export function logPage(win: BrowserWindow, tag: string, consoleTag = `${tag} console`): void {
  const page = win.webContents;
  page.on('did-fail-load', (_event, code, description, address) =>
    hostLog.error(`${tag} did-fail-load`, { code, description, address }),
  );
  page.on('preload-error', (_event, path, error) => hostLog.error(`${tag} preload-error`, path, error.message));
  page.on('render-process-gone', (_event, details) => hostLog.error(`${tag} render-process-gone`, details));
  page.on('console-message', ({ level, message }) => hostLog.info(`${consoleTag}[${level}] ${message}`));
}
