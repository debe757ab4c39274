import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { hostLog } from '../hostLog';
import { resolveCaptureBridgePath } from './resolveCaptureBridgePath';

const isMac = () => process.platform === 'darwin';

interface WritingPanel extends BrowserWindowConstructorOptions {
  /** The file of its bridge. */
  bridge: string;
  logTag: string;
  /** Otherwise the application leaves the dock for as long as the window floats. */
  staysInDock?: boolean;
}

/** A small window that floats over all others, in which a person writes. It is hidden until its page is there. */
export function createWritingPanel({ bridge, logTag, staysInDock = false, ...options }: WritingPanel): BrowserWindow {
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

/** On macOS a hidden application shows all its windows at once: only the panel is to come up. */
export function unhideWithout(mainWindow: BrowserWindow | null): void {
  if (!isMac() || !app.isHidden()) return;
  mainWindow?.hide();
  app.show();
}
