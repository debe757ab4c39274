import { app, type BrowserWindow } from 'electron';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { hostState } from '../startup/hostState';

/** Closing the main window only hides it, so that messages still arrive. It really closes when the app quits. */
export function hideWindowOnClose(win: BrowserWindow, platform = process.platform): void {
  const step = (number: number) => hostLog.info(`[mainWindow]: close step ${number}`);

  const hideApplication = () => {
    step(3);
    if (!win.isFullScreen()) {
      step(5);
      app.hide();
      return;
    }
    // The app is hidden only after it has left full screen, because macOS would otherwise leave an empty black screen.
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
