import { setTimeout as wait } from 'node:timers/promises';
import { BrowserWindow, screen } from 'electron';
import { onMenuStateChanged, trayMenuState } from '../../menus/trayMenuState';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { holdAboveAll } from '../windows/holdAboveAll';
import { WindowsAhead } from '../windows/WindowsAhead';
import { drawPage } from './areaOverlayPages';

/** How long to wait after a start or a capture: what follows it comes first. */
const REST_MS = 5000;

/** A hidden window that is made to cover a display. */
export function createOverlayWindow(): BrowserWindow {
  const win = new BrowserWindow({
    frame: false,
    transparent: true,
    resizable: false,
    movable: false,
    fullscreenable: false,
    hasShadow: false,
    enableLargerThanScreen: true,
    show: false,
    ...(process.platform === 'darwin' ? { type: 'panel' } : { skipTaskbar: true }),
    webPreferences: {
      preload: resolveCaptureBridgePath('areaOverlay.js'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      backgroundThrottling: false,
    },
  });
  holdAboveAll(win);
  return win;
}

/** The windows on which areas are drawn: a person who presses the shortcut wants to draw at once. */
export const drawingWindows = new WindowsAhead(() => {
  const window = createOverlayWindow();
  const loaded = window.loadURL(drawPage());
  // A failure is told to whoever takes the window.
  loaded.catch(() => {});
  return { window, loaded };
});

let isWanted = false;

/** Makes the next ones, while somebody is signed in who captures. */
export async function prepareDrawingWindows(): Promise<void> {
  await wait(REST_MS, undefined, { ref: false });
  if (isWanted) drawingWindows.prepare(screen.getAllDisplays().length);
}

export function keepDrawingWindowsReady(): void {
  onMenuStateChanged(() => {
    const { isLoggedIn, clipsEnabled } = trayMenuState;
    const isNowWanted = isLoggedIn && clipsEnabled;
    if (isNowWanted === isWanted) return;
    isWanted = isNowWanted;
    if (isWanted) void prepareDrawingWindows();
    else drawingWindows.clear();
  });
}
