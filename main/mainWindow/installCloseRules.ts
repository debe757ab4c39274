import { app, type BrowserWindow } from 'electron';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { hostState } from '../startup/hostState';

/** Closing the main window only hides it, so that messages go on arriving; it closes when the application quits. */
export function installCloseRules(win: BrowserWindow, platform = process.platform): void {
  const step = (number: number) => hostLog.info(`[mainWindow]: close step ${number}`);

  const hideApplication = () => {
    step(3);
    if (!win.isFullScreen()) {
      step(5);
      app.hide();
      return;
    }
    // macOS keeps an empty black space when an application hides in full screen.
    win.once('leave-full-screen', () => {
      step(4);
      app.hide();
    });
    win.setFullScreen(false);
  };

  win.on(
    'close',
    guarded('[mainWindow close]', (event: Electron.Event) => {
      step(1);
      if (!hostState.isQuitting) {
        step(2);
        event.preventDefault();
        if (platform === 'darwin') hideApplication();
        else {
          step(6);
          win.hide();
        }
      }
      step(7);
    }),
  );
}
