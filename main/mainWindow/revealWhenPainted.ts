import { BrowserWindow, nativeTheme } from 'electron';
import { currentEditionKey } from '../../common/editions';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { splashPage } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';

/**
 * State of the main window before an update restarted the app while the user was away. The window returns to this
 * state.
 */
interface QuietRelaunch {
  hidden: boolean;
  minimized: boolean;
}

/** Milliseconds after which the main window appears even if its page has not painted. */
const LONGEST_SPLASH_MS = 15_000;
/**
 * Milliseconds before the splash screen appears. In a normal start, the main window appears earlier, so no splash
 * screen is needed.
 */
const USUAL_START_MS = 1500;

export const windowBackground = (): string => (nativeTheme.shouldUseDarkColors ? '#1a1b1e' : '#ffffff');

/**
 * Shows the main window once its page has painted, so that it isn't empty, or after `LONGEST_SPLASH_MS` at the latest.
 * If that takes long, a splash screen is shown first. With `quiet`, the window stays hidden or minimised instead.
 */
export function revealWhenPainted(win: BrowserWindow, quiet: QuietRelaunch | null): void {
  let splash: BrowserWindow | null = null;
  let settled = false;

  const settle = () => {
    settled = true;
    clearTimeout(splashTimer);
    clearTimeout(limit);
    if (splash && !splash.isDestroyed()) splash.destroy();
  };
  const reveal = () => {
    if (settled) return;
    if (quiet) {
      settle();
      keepMinimized(win, quiet);
    } else {
      win.show();
    }
  };
  const openSplashLate = () => {
    splash = openSplash();
  };
  const splashTimer = quiet ? undefined : setTimeout(openSplashLate, USUAL_START_MS);
  const limit = setTimeout(reveal, LONGEST_SPLASH_MS);
  win.once('ready-to-show', reveal);
  // The user can also show the window before it has painted, through the tray or a notification. The splash screen
  // closes in this case too.
  win.once('show', () => {
    settle();
    // Tells the script of `npm start` that the window is visible.
    process.send?.('main-window-shown');
  });
  win.once('closed', settle);
}

const keepMinimized = guarded(
  '[mainWindow]: putting the window back after an update',
  (win: BrowserWindow, { minimized }: QuietRelaunch) => {
    if (minimized) win.minimize();
    hostLog.info(`[mainWindow]: updated while nobody was here — window left ${minimized ? 'minimised' : 'hidden'}`);
  },
);

function openSplash(): BrowserWindow {
  const splash = new BrowserWindow({
    width: 600,
    height: 450,
    center: true,
    frame: false,
    resizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    show: false,
    title: hostState.brand?.name,
    backgroundColor: windowBackground(),
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
  });
  splash.once('ready-to-show', () => splash.show());
  // Loading fails when the main window appears first and closes the splash screen. This is no error.
  splash.loadFile(splashPage(hostState.brand?.key ?? currentEditionKey)).catch(() => {});
  return splash;
}
