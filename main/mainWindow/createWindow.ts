/*
 * Builds the main window and connects it to the rest of the host. `createWindow` chooses a place,
 * opens the window hidden, stores it in `hostState` and starts loading the page; the helpers then
 * attach their listeners to this one window. Events of the window flow to the page through
 * `sendToRenderer`, and its end flows back through `watchEnd`, which clears `hostState.mainWindow`
 * so that a new window can be opened. The function can therefore run several times in one process,
 * while the tray icon and the power events are set up once.
 */
import { join } from 'node:path';
import { app, BrowserWindow, type Size, screen } from 'electron';
import { APP_VERSION } from '../../common/appVersion';
import { windowIconPath } from '../applicationIcons';
import { WindowsOverlayBadge } from '../badges/WindowsOverlayBadge';
import { mainBridge } from '../bridgeServices/mainBridge';
import { writeLaunchRecord } from '../diagnostics/writeLaunchRecord';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { registerMenuItems } from '../menus/registerMenuItems';
import { startNotificationEXE } from '../notificationCompanion/startNotificationEXE';
import { mainPageUrl, resourcesFolder } from '../startup/hostPaths';
import { hostState, sendToRenderer } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';
import { markSessionEnding } from '../updates/installOnQuit';
import { takeQuietRelaunch } from '../updates/quietRelaunch';
import { updateControls } from '../updates/updateControls';
import { defaultWindowSize, minimumWindowSize } from './defaultWindowSize';
import { ensureTrayIcon } from './ensureTrayIcon';
import { hideWindowOnClose } from './hideWindowOnClose';
import { installPowerEvents, markActive } from './installPowerEvents';
import { loadWindowPlacement } from './loadWindowPlacement';
import { revealWhenPainted, windowBackground } from './revealWhenPainted';
import { showMainWindow } from './showMainWindow';
import { startCursorPoll } from './startCursorPoll';
import { watchMainPage } from './watchMainPage';

/**
 * Counted from each call of `createWindow`, so reopening the window runs the start of the
 * companion again.
 */
const COMPANION_DELAY_MS = 2000;

/**
 * Used as it stands only while no work area could be read. Afterwards it keeps the last size that
 * was computed.
 */
let defaultSize: Size = { width: 940, height: 730 };
/**
 * Stays false after the first window for as long as the process runs.
 */
let isFirstWindow = true;

/** Opens the main window. Called at startup, and again when the window is needed after it was closed. */
export const createWindow: () => void = guarded('[createWindow]', () => {
  // Must run before the placement is loaded, because `defaultSize` is the size used when no place
  // was saved.
  updateDefaultSize();
  const windowState = loadWindowPlacement(join(app.getPath('userData'), 'window-state.json'), defaultSize);
  hostLog.info(`[mainWindow] createWindow: width${windowState.place.width}`);
  const win = openWindow(windowState.place);
  // Stored before the page starts to load, so that code that reads `hostState.mainWindow` already
  // finds the new window when the first events arrive.
  Object.assign(hostState, { mainWindow: win, windowState });
  // Only the first window may stay hidden or minimised after a quiet relaunch. A later window is
  // opened because it is needed, so it gets null.
  revealWhenPainted(win, isFirstWindow ? takeQuietRelaunch() : null);
  isFirstWindow = false;
  // A failed load needs no handling here, because `watchMainPage` handles it.
  win.loadURL(mainPageUrl()).catch(() => {});
  // Saves the place on every `close` event too, even when the window is then only hidden.
  windowState.manage(win);

  // Must come before `setFixedTitle`, which sets the tooltip of `hostState.tray` and skips it
  // while there is no icon.
  const tray = ensureTrayIcon();
  setFixedTitle(win);
  followDisplays(win);
  forwardWindowEvents(win);
  hideWindowOnClose(win);
  if (process.platform === 'darwin') showButtonsInFullScreenOnly(win);
  watchEnd(win);
  // The badge belongs to one window, so each new window needs its own.
  if (process.platform === 'win32') hostState.overlayBadge = new WindowsOverlayBadge(win);

  // Registered again for each window, because the menu items receive this `win`. The brand and
  // `autoUpdateEnabled` are read at this moment.
  registerMenuItems({
    mainWindow: win,
    tray,
    updateControls,
    autoUpdateEnabled: hostState.autoUpdateEnabled,
    brand: hostState.brand,
    relaunchApp,
    showMainWindow,
  });
  watchMainPage(win);
  writeLaunchRecord(hostLog, app, APP_VERSION);
  hostLog.info('App is ready now.');

  setTimeout(
    guarded('[startNotificationEXE]', () => {
      hostLog.info('[mainWindow]: Run startNotificationEXE');
      startNotificationEXE();
    }),
    COMPANION_DELAY_MS,
  );
  installPowerEvents();
  startCursorPoll();
  // Starts the age of the page at zero. Otherwise, a window reopened after more than 300 minutes
  // would be reloaded at the next unlock of the screen.
  markActive();
});
// Lets other modules open the window through `hostState` without importing this module.
hostState.createMainWindow = createWindow;

function updateDefaultSize(): void {
  try {
    // An unknown work area gives null and keeps the earlier size. For 1600 × 900 the result is
    // 1440 × 810; for 683 × 344 it is the whole area, because the minimum doesn't fit.
    defaultSize = defaultWindowSize(screen.getPrimaryDisplay().workArea) ?? defaultSize;
  } catch (error) {
    const message = error instanceof Error ? error.message : error;
    hostLog.warn(`[mainWindow] could not compute 90% default size: ${message}`);
  }
}

/**
 * Takes the smallest width and the smallest height of all displays, which may come from different
 * ones, so that the window fits on each of them.
 */
const leastSize = (): Size => minimumWindowSize(screen.getAllDisplays().map(({ workArea }) => workArea));

function openWindow(place: Electron.Rectangle): BrowserWindow {
  const least = leastSize();
  return new BrowserWindow({
    ...place,
    minWidth: least.width,
    minHeight: least.height,
    show: false,
    title: hostState.brand?.name,
    icon: windowIconPath(resourcesFolder),
    backgroundColor: windowBackground(),
    // The page draws the title bar with its own buttons. The window buttons of macOS appear only in full screen.
    ...(process.platform === 'darwin' ? { titleBarStyle: 'hidden' } : { frame: false }),
    webPreferences: {
      ...mainBridge(),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      spellcheck: true,
      // Timers in a hidden window must not slow down, because messages would arrive late.
      backgroundThrottling: false,
    },
  });
}

function followDisplays(win: BrowserWindow): void {
  // Kept in a constant, because `screen.off` removes a listener only if it gets the same function.
  const follow = guarded('[mainWindow displays]', () => {
    const { width, height } = leastSize();
    win.setMinimumSize(width, height);
  });
  screen.on('display-metrics-changed', follow);
  screen.on('display-added', follow);
  // `screen` outlives the window. A listener left behind would call `setMinimumSize` on a
  // destroyed window, which throws.
  win.once('closed', () => {
    screen.off('display-metrics-changed', follow);
    screen.off('display-added', follow);
  });
}

function setFixedTitle(win: BrowserWindow): void {
  const title = hostState.brand?.name ?? '';
  win.on('page-title-updated', (event) => event.preventDefault());
  win.setTitle(title);
  hostState.tray?.setToolTip(title);
}

function forwardWindowEvents(win: BrowserWindow): void {
  win.on('unresponsive', () => hostLog.warn('[mainWindow]: has become unresponsive...'));
  win.on('focus', () => sendToRenderer('focus'));
  win.on('blur', () => sendToRenderer('blur'));
  win.on('hide', () => sendToRenderer('hide'));
  // The page hears `hide` for a minimised window as well, because the user can't see it in either
  // case.
  win.on('minimize', () => sendToRenderer('hide'));
  // Hiding a minimised window also emits `restore`.
  const onShown = () => void (win.isVisible() && !win.isMinimized() && sendToRenderer('show'));
  win.on('show', onShown);
  win.on('restore', onShown);
  win.on('maximize', () => sendToRenderer('maximize'));
  win.on('unmaximize', () => sendToRenderer('unmaximize'));
}

function showButtonsInFullScreenOnly(win: BrowserWindow): void {
  win.setWindowButtonVisibility(false);
  win.on('enter-full-screen', () => win.setWindowButtonVisibility(true));
  win.on('leave-full-screen', () => win.setWindowButtonVisibility(false));
}

function watchEnd(win: BrowserWindow): void {
  const forget = () => {
    // Compares first, so that the late end of an old window can't remove a newer one from
    // `hostState`.
    if (hostState.mainWindow === win) hostState.mainWindow = null;
  };
  win.on(
    'closed',
    guarded('[mainWindow closed]', () => {
      hostLog.info('[mainWindow]: closed');
      forget();
      hostState.noteWindows?.closeAll();
    }),
  );
  win.on(
    'session-end',
    guarded('[mainWindow session-end]', () => {
      hostLog.info('[mainWindow]: session-end SYSTEM SHUTDOWN');
      markSessionEnding();
      // While the system shuts down, closing the main window must really close it instead of only hiding it.
      hostState.isQuitting = true;
      // Runs before the window has closed, so nothing finds it in `hostState` during the shutdown.
      // The later `closed` event calls it again without effect.
      forget();
    }),
  );
}
