import { BrowserWindow, nativeTheme } from 'electron';
import { currentEditionKey } from '../../common/editions';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { splashPage } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';

/** How the person had left the main window when an update restarted the application with nobody there. */
interface QuietRelaunch {
  hidden: boolean;
  minimized: boolean;
}

/** A page that can't be painted must not leave the person with the splash for good. */
const LONGEST_SPLASH_MS = 15_000;
/** A start that takes no longer than usual needs no splash, which would only flash up and slow it. */
const USUAL_START_MS = 1500;

export const windowBackground = (): string => (nativeTheme.shouldUseDarkColors ? '#1a1b1e' : '#ffffff');

/** The main window shows once it has painted, never empty. When that takes long, the splash stands in for it. */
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
      putBack(win, quiet);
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
  // The tray or a notification may show the window first.
  win.once('show', () => {
    settle();
    // A program that started this one with a message channel waits for it.
    process.send?.('main-window-shown');
  });
  win.once('closed', settle);
}

const putBack = guarded(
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
  // The splash may be gone before it has loaded, when the main window was faster.
  splash.loadFile(splashPage(hostState.brand?.key ?? currentEditionKey)).catch(() => {});
  return splash;
}
