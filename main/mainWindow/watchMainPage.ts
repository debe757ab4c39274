import { app, type BrowserWindow, type WebContents } from 'electron';
import { guarded, stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { requestNotificationPermissionOnce, runFirstLaunchPermissions } from '../permissions/firstLaunchPermissions';
import { mainPageUrl } from '../startup/hostPaths';
import { getMainWindow, holdPageEvents, hostState, sendToRenderer } from '../startup/hostState';
import { setPageBusy, setPageRecording } from '../updates/updateHold';
import { lastPageCrash, startCrashRecovery } from './startCrashRecovery';

/** Chromium's error code for a load that was replaced by another one, for example after a redirect. */
const ABORTED = -3;
/**
 * Messages on these channels aren't logged, because they are too frequent or are log lines themselves. Each entry is
 * the end of a channel name, after the last colon.
 */
const untracedActions = new Set(['audio-chunk', 'system-audio-chunk', 'mic-level', 'log']);

/**
 * Called when the main page has crashed or is loading. The host then keeps events until the new page listens to them.
 */
function awaitPage(): void {
  // The uploads and recordings of the previous page have ended, so they must no longer delay an update of the app.
  setPageBusy(false);
  setPageRecording(false);
  holdPageEvents();
  hostState.noteLinks?.setReady(false);
}

export function watchMainPage(win: BrowserWindow): void {
  const page = win.webContents;
  awaitPage();
  page.on('did-navigate', awaitPage);
  watchLoads(page);
  watchLosses(win, page);
  traceMessages(page);
  if (app.getVersion().endsWith('-dev')) enableDeveloperKeys(page);
}

function watchLoads(page: WebContents): void {
  let retried = false;
  page.on('did-finish-load', () => {
    try {
      hostLog.info('[mainWindow webcontents] did-finish-load');
      if (lastPageCrash.time) hostLog.info(`rendererProcessCrashedTime ${new Date(lastPageCrash.time)}`);
      hostLog.info(`crash dumps path: ${app.getPath('crashDumps')}`);
      sendToRenderer('renderProcessCrash', lastPageCrash.time, lastPageCrash.reason);
      lastPageCrash.reason = null;
      if (!hostState.hasLoadedPage) {
        hostState.hasLoadedPage = true;
        void askForPermissions();
      }
    } catch (error) {
      const message = error instanceof Error ? error.message : error;
      hostLog.error(`[mainWindow.webContents did-finish-load inside catch]: ${message}`);
    }
    lastPageCrash.time = 0;
  });
  page.on(
    'did-fail-load',
    guarded('[did-fail-load]', (_event, code: number, description: string, address: string, isMainFrame: boolean) => {
      if (!isMainFrame || code === ABORTED) return;
      hostLog.error(`[mainWindow webcontents] did-fail-load code=${code} desc=${description} url=${address}`);
      if (retried) {
        hostLog.error('[mainWindow] renderer load failed after retry — not retrying again');
        return;
      }
      retried = true;
      hostLog.info('[mainWindow] retrying renderer load once');
      // A failed load needs no handling here, because the `did-fail-load` listener also reports it.
      page.loadURL(mainPageUrl()).catch(() => {});
    }),
  );
}

async function askForPermissions(): Promise<void> {
  try {
    await runFirstLaunchPermissions(getMainWindow);
  } catch (error) {
    hostLog.error(`[firstLaunchPermissions] ${stackOf(error)}`);
  }
  await requestNotificationPermissionOnce().catch((error) =>
    hostLog.error(`[notificationPermission] ${stackOf(error)}`),
  );
}

function watchLosses(win: BrowserWindow, page: WebContents): void {
  page.on(
    'render-process-gone',
    guarded('[mainWindow webcontents render-process-gone]', (_event, { reason }: Electron.RenderProcessGoneDetails) => {
      lastPageCrash.time = Date.now();
      lastPageCrash.reason = reason;
      awaitPage();
      hostLog.error(`[mainWindow webcontents render-process-gone] reason: ${reason}`);
      startCrashRecovery();
    }),
  );
  page.on('preload-error', (_event, script, error) =>
    hostLog.error(`[mainWindow]: webContents preload-error ${script}`, error),
  );
  page.on('unresponsive', () => hostLog.warn('[mainWindow]: webContents unresponsive...'));
  page.on(
    'destroyed',
    guarded('[mainWindow]: webContents destroyed', () => {
      hostLog.info('[mainWindow]: webContents destroyed...');
      const current = getMainWindow();
      // If a new main window has already replaced this one, nothing needs to be reloaded.
      if (!current || current === win) startCrashRecovery();
    }),
  );
}

function traceMessages(page: WebContents): void {
  page.on('ipc-message', (_event, channel) => {
    const action = channel.slice(channel.lastIndexOf(':') + 1);
    if (!untracedActions.has(action)) hostLog.info(`[webContents ipc-message renderer to main]: ${channel}`);
  });
}

function enableDeveloperKeys(page: WebContents): void {
  hostLog.info('[DevTools] dev shortcut enabled (⌘⌥I / Ctrl+Shift+I / F12)');
  page.on('before-input-event', (event, { type, key, meta, alt, control, shift }) => {
    const isLetter = key.toLowerCase() === 'i' || key === 'ˆ';
    if (type !== 'keyDown' || !(key === 'F12' || (isLetter && ((meta && alt) || (control && shift))))) return;
    event.preventDefault();
    page.toggleDevTools();
  });
}
