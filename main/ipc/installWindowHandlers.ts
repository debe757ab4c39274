import { app, type BrowserWindow, dialog } from 'electron';
import { z } from 'zod';
import { askOnce } from '../askOnce';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { grantFileAccess } from '../grantedFiles';
import { getMainWindow } from '../startup/hostState';
import { fromMainPage, handlePageRequest, onPageMessage, type SenderRule } from './pageMessages';

const dialogOptions = z.object({
  title: z.string().optional(),
  defaultPath: z.string().optional(),
  buttonLabel: z.string().optional(),
  properties: z.array(z.enum(['openFile', 'openDirectory', 'multiSelections', 'createDirectory'])).optional(),
  filters: z.array(z.object({ name: z.string(), extensions: z.array(z.string()) })).optional(),
});

/** Listens to a message without values, and calls `act` with the main window. */
function onWindowCommand(channel: string, act: (win: BrowserWindow) => void, from?: SenderRule): void {
  onPageMessage(
    channel,
    z.tuple([]),
    () => {
      const win = getMainWindow();
      if (win) act(win);
    },
    { from },
  );
}

/**
 * On macOS, a window in full screen can't be minimised, and hiding it would leave an empty black screen. So it leaves
 * full screen first.
 */
function leaveFullScreenAnd(win: BrowserWindow, act: () => void): void {
  if (!win.isFullScreen()) {
    act();
    return;
  }
  win.once('leave-full-screen', act);
  win.setFullScreen(false);
}

function maximizeOrBack(win: BrowserWindow, platform: string): void {
  if (win.isFullScreen() || platform === 'darwin') win.setFullScreen(!win.isFullScreen());
  else if (win.isMaximized()) win.unmaximize();
  else win.maximize();
}

/** Handles the buttons of the title bar, which the page draws itself. */
export function installTitleBarHandlers(platform = process.platform): void {
  onWindowCommand('window-close-button-click', (win) => leaveFullScreenAnd(win, () => win.hide()));
  onWindowCommand('window-minimize-button-click', (win) => leaveFullScreenAnd(win, () => win.minimize()));
  onWindowCommand('window-maximize-button-click', (win) => maximizeOrBack(win, platform));
}

export function installWindowHandlers(platform = process.platform): void {
  onPageMessage('setWindowTitle', z.tuple([z.string()]), (_event, title) => {
    if (title.trim()) getMainWindow()?.setTitle(title.trim());
  });
  onWindowCommand('openDevTools', (win) => win.webContents.openDevTools(), fromMainPage);
  onWindowCommand('hideAppWithShortcut', () => {
    if (platform === 'darwin') app.hide();
  });
  onWindowCommand('minimizeAppWithShortcut', (win) => {
    if (platform === 'darwin') win.minimize();
  });
  onPageMessage(
    'focus-main-window',
    z.tuple([z.string().catch('unspecified')]),
    (_event, source) => {
      const win = getMainWindow();
      traceWindowRaise('ipc:focus-main-window', win, { source });
      win?.show();
    },
    { from: fromMainPage },
  );
  handlePageRequest('show-open-dialog', z.tuple([dialogOptions.default({})]), async (_event, options) => {
    const win = getMainWindow();
    const chosen = await askOnce(options, () =>
      win ? dialog.showOpenDialog(win, options) : dialog.showOpenDialog(options),
    );
    for (const path of chosen?.filePaths ?? []) grantFileAccess(path);
    return chosen ?? { canceled: true, filePaths: [] };
  });
}
