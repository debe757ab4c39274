import { setTimeout as wait } from 'node:timers/promises';
import { BrowserWindow, screen } from 'electron';
import { onMenuStateChanged, trayMenuState } from '../../menus/trayMenuState';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { keepAlwaysOnTop } from '../windows/keepAlwaysOnTop';
import { PreloadedWindows } from '../windows/PreloadedWindows';
import { drawPage } from './areaOverlayPages';

/**
 * Milliseconds after a sign-in or a selection until the windows for the next selection are preloaded. Until then, other
 * work is more urgent.
 */
const REST_MS = 5000;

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
  keepAlwaysOnTop(win);
  return win;
}

/** Preloaded windows on which areas are drawn, so that the user can draw as soon as they press the shortcut. */
export const drawingWindows = new PreloadedWindows(() => {
  const window = createOverlayWindow();
  const loaded = window.loadURL(drawPage());
  // Prevents an unhandled rejection while the window is not in use. The code that uses the window later handles the
  // error.
  loaded.catch(() => {});
  return { window, loaded };
});

let isWanted = false;

/** Preloads the windows for the next selection, if the signed-in user can take captures. */
export async function preloadDrawingWindows(): Promise<void> {
  await wait(REST_MS, undefined, { ref: false });
  if (isWanted) drawingWindows.prepare(screen.getAllDisplays().length);
}

export function keepDrawingWindowsReady(): void {
  onMenuStateChanged(() => {
    const { isLoggedIn, clipsEnabled } = trayMenuState;
    const isNowWanted = isLoggedIn && clipsEnabled;
    if (isNowWanted === isWanted) return;
    isWanted = isNowWanted;
    if (isWanted) void preloadDrawingWindows();
    else drawingWindows.clear();
  });
}
