import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { hostLog } from '../hostLog';
import { resolveCaptureBridgePath } from './resolveCaptureBridgePath';

const isMac = () => process.platform === 'darwin';

interface InputWindowOptions extends BrowserWindowConstructorOptions {
  /** File name of the preload script. */
  bridge: string;
  logTag: string;
  /** True when the app's icon must stay in the dock. macOS otherwise removes it while this window is visible. */
  staysInDock?: boolean;
}

/** Creates a small window that stays on top, in which the user can write. It is hidden at first. */
export function createInputWindow({
  bridge,
  logTag,
  staysInDock = false,
  ...options
}: InputWindowOptions): BrowserWindow {
  const win = new BrowserWindow({
    show: false,
    frame: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    alwaysOnTop: true,
    ...(isMac() && { type: 'panel' }),
    ...options,
    webPreferences: {
      preload: resolveCaptureBridgePath(bridge),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      spellcheck: true,
      backgroundThrottling: false,
    },
  });
  try {
    win.setAlwaysOnTop(true, 'floating');
    const kept = staysInDock && { skipTransformProcessType: true };
    if (isMac()) win.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true, ...kept });
  } catch (error) {
    hostLog.warn(`${logTag} could not float the window`, error);
  }
  return win;
}

/** Shows the hidden app again, but without its main window. macOS would otherwise show all windows of the app. */
export function unhideOtherWindows(mainWindow: BrowserWindow | null): void {
  if (!isMac() || !app.isHidden()) return;
  mainWindow?.hide();
  app.show();
}
