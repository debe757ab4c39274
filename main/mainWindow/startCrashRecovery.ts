import { app, dialog } from 'electron';
import { guarded, stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { getMainWindow, hostState } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';

const DELAY_MS = 1000;

/** Time and reason of the last crash of the main page, which are sent to the reloaded page. */
export const lastPageCrash: { time: number; reason: string | null } = { time: 0, reason: null };

let pending: NodeJS.Timeout | null = null;

/**
 * Reloads the main page two seconds after a crash. Further calls in this time do nothing, because several events report
 * the same crash.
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

/**
 * Shows an error message and quits. The app doesn't restart, because it could fail again each time, for example on a
 * full disk.
 */
function endWithoutWindow(): void {
  dialog.showMessageBoxSync({ type: 'error', message: hostTranslator.__('window_not_opened'), buttons: ['OK'] });
  app.quit();
}
