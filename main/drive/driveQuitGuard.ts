/*
 * Stops the app from quitting while drive uploads run, until the person agrees in a dialog. The
 * listener cancels the `before-quit` event at once, because the answer comes later, and the quit
 * or relaunch is started afresh after a yes. The `before-quit` that `app.quit()` then raises
 * passes because `hasAgreed` is set.
 */
import { app, type BrowserWindow, dialog } from 'electron';
import { guarded } from '../guarded';
import { hostTranslator, translateFormat } from '../hostTranslator';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { getMainWindow } from '../startup/hostState';
import { relaunchApp, takeRelaunchRequest } from '../startup/relaunchApp';
import { hasRunningDriveUploads } from './driveBinding';

async function agreesToQuit(win: BrowserWindow): Promise<boolean> {
  // The question stands over it.
  if (!win.isVisible() || win.isMinimized()) showMainWindow('drive:quit');
  const { response } = await dialog.showMessageBox(win, {
    type: 'warning',
    message: hostTranslator.__('drive_quit_title'),
    detail: hostTranslator.__('drive_quit_detail'),
    buttons: [hostTranslator.__('drive_keep_uploading'), translateFormat('quit_app_named', { app: 'Dadizi Desktop' })],
    defaultId: 0,
    cancelId: 0,
  });
  return response === 1;
}

/** Asks before a quit ends uploads. They go on meanwhile: the quit is stopped, and begun again once the person agrees. */
export function installDriveQuitGuard(): void {
  let isAsking = false;
  let hasAgreed = false;

  async function ask(win: BrowserWindow, quit: () => void): Promise<void> {
    isAsking = true;
    try {
      hasAgreed = await agreesToQuit(win);
      if (hasAgreed) quit();
    } finally {
      isAsking = false;
      // Without this reset, a quit that something else stops would leave the next one unasked.
      hasAgreed = false;
    }
  }

  app.on(
    'before-quit',
    guarded('[Drive before-quit]', (event: Electron.Event) => {
      const win = getMainWindow();
      if (hasAgreed || !hasRunningDriveUploads() || !win || win.isDestroyed()) return;
      event.preventDefault();
      // Chosen before the dialog opens, so that a requested relaunch stays a relaunch after the
      // answer.
      const quit = takeRelaunchRequest() ? relaunchApp : () => app.quit();
      if (isAsking) showMainWindow('drive:quit');
      else return ask(win, quit);
    }),
  );
}
