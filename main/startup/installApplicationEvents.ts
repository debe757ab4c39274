import { resolve } from 'node:path';
import { app, BrowserWindow } from 'electron';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { startCrashRecovery } from '../mainWindow/startCrashRecovery';
import { sendMessagetoNotificationApp } from '../notificationCompanion/sendMessagetoNotificationApp';
import { unregisterAllShortcuts } from '../shortcuts/heldShortcuts';
import { installOnQuit } from '../updates/installOnQuit';
import { cancelRestart, markPlainRelaunch, restart } from '../updates/restartToUpdate';
import { isCaptureHandoffActive, isUploadToastWindow, isZozuriToastWindow } from './hostFeatures';
import { getMainWindow, hostState } from './hostState';
import { takeRelaunchRequest } from './relaunchApp';

/**
 * True while a window that isn't listed in `isOrdinaryWindow` is visible or loading, such as a capture window or a
 * dialog. The main window must not be shown then, because it would cover that window.
 */
function isHelperWindowBusy(): boolean {
  return BrowserWindow.getAllWindows().some(
    (win) => !win.isDestroyed() && !isOrdinaryWindow(win) && (win.isVisible() || win.webContents.isLoading()),
  );
}

function isOrdinaryWindow(win: BrowserWindow): boolean {
  const { quickNote, captureBar, noteWindows } = hostState;
  return Boolean(
    win === getMainWindow() ||
      quickNote?.owns(win) ||
      captureBar?.owns(win) ||
      noteWindows?.isNoteWindow(win) ||
      isUploadToastWindow(win) ||
      isZozuriToastWindow(win),
  );
}

function onActivate(): void {
  const blockers = { helperWindowBusy: isHelperWindowBusy(), captureHandoff: isCaptureHandoffActive() };
  if (blockers.helperWindowBusy || blockers.captureHandoff) {
    hostLog.info('[app activate] suppressed — a capture owns the screen', blockers);
    traceWindowRaise('activate:suppressed', getMainWindow(), blockers);
    return;
  }
  hostLog.info('[app activate] raising the main window');
  showMainWindow('activate');
}

/** Returns the launch arguments without links and files, which must not open again after a restart. */
const lastingArguments = (): string[] =>
  process.argv.slice(1).filter((argument) => argument.startsWith('-') || resolve(argument) === app.getAppPath());

/**
 * Called when the app is ending and can't open windows any more. If the user opens the app now, it starts again after
 * it has ended.
 */
function openAfterEnd(isComingBack: boolean): void {
  let isAsked = isComingBack;
  const open = (args: string[]) => {
    if (!isAsked) app.relaunch({ args });
    isAsked = true;
  };
  app.removeAllListeners('second-instance').on('second-instance', (_event, argv) => open(argv.slice(1)));
  app.removeAllListeners('activate').on('activate', () => open(lastingArguments()));
  // Called after a click on the tray icon or on a notification. The app is already ending and can't open a window, so
  // it starts again afterwards.
  hostState.createMainWindow = () => open(lastingArguments());
  app.removeAllListeners('before-quit').on('before-quit', (event) => event.preventDefault());
}

/**
 * Must be called after all features are installed. Its `before-quit` listener must run last, because a feature can
 * still prevent the quit.
 */
export function installApplicationEvents(platform = process.platform): void {
  let relaunches = false;

  app.on('activate', guarded('[app activate]', onActivate));

  app.on(
    'window-all-closed',
    guarded('[app window-all-closed]', () => {
      // On macOS and Linux, the app stays in the dock or the tray when all windows are closed.
      if (platform !== 'win32') return;
      hostLog.info('[mainWindow]: window-all-closed');
      app.quit();
    }),
  );

  app.on(
    'before-quit',
    guarded('[app before-quit]', (event: Electron.Event) => {
      relaunches = takeRelaunchRequest() && !restart.isUnderWay;
      if (event.defaultPrevented) {
        // The quit was prevented, for example to finish an upload, so a restart for an update is cancelled too. The
        // restart would otherwise end the app and the upload when the main window closes.
        if (restart.isUnderWay) cancelRestart();
        return;
      }
      hostLog.info('[mainWindow]: before-quit');
      hostState.isQuitting = true;
      markPlainRelaunch(relaunches);
      if (platform === 'win32') sendMessagetoNotificationApp(JSON.stringify({ TYPE: 'QUIT' }));
    }),
  );

  app.on(
    'will-quit',
    guarded('[app will-quit]', () => {
      unregisterAllShortcuts();
      hostLog.info('[mainWindow]: will-quit');
      hostState.isQuitting = true;
      installOnQuit();
      // The relaunch is requested only at the very end of the quit. Until then, the user can still cancel the quit.
      if (relaunches) app.relaunch({ args: lastingArguments() });
      openAfterEnd(relaunches || restart.isUnderWay);
    }),
  );

  app.on('render-process-gone', (_event, page, { reason, exitCode }) => {
    hostLog.error(`[app.on render-process-gone] reason: ${reason}, exitCode: ${exitCode}`);
    if (page === getMainWindow()?.webContents) startCrashRecovery();
  });
}
