import { app, dialog } from 'electron';
import { guarded, stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { getMainWindow, hostState } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';

const DELAY_MS = 1000;

/** When and why the main page was lost last; the reloaded page is told. */
export const lastPageCrash: { time: number; reason: string | null } = { time: 0, reason: null };

let pending: NodeJS.Timeout | null = null;

/**
 * Reloads the main page about two seconds after it was lost. The loss is reported more than once, by the page and by the
 * application: one recovery serves them all. While the application quits its pages go away as they should.
 */
export function startCrashRecovery(): void {
  if (pending || hostState.isQuitting) return;
  pending = setTimeout(guarded('[crashRecovery]', reloadMainPage), 2 * DELAY_MS);
}

function reloadMainPage(): void {
  pending = null;
  if (hostState.isQuitting) return;
  try {
    hostLog.info('[mainWindow]: trying to recover by reloading');
    const win = getMainWindow();
    if (!win) throw new Error('no main window');
    win.webContents.reload();
  } catch (error) {
    hostLog.error(`[mainWindow]: recover failed ${stackOf(error)}`);
    if (!hostState.hasLoadedPage) {
      endWithoutWindow();
      return;
    }
    hostLog.error('[mainWindow]: recover failed relaunching app.');
    relaunchApp();
  }
}

/** What kept the first window away, such as a full disk, would meet the next start too: it would restart for ever. */
function endWithoutWindow(): void {
  dialog.showMessageBoxSync({ type: 'error', message: hostTranslator.__('window_not_opened'), buttons: ['OK'] });
  app.quit();
}
