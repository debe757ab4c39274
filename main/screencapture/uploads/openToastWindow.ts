/*
 * Opens the small window of the upload toast in the chosen corner of the primary display and loads
 * its page. The caller learns through callbacks when the page has loaded or failed and when the
 * window has closed. A failed page doesn't close the window here, so the caller has to do that in
 * `onFailed`.
 */
import { type BrowserWindow, screen } from 'electron';
import { resolveToastPosition } from '../../../packages/zozuri-lib/main/toast/toastPosition';
import { hostLog } from '../../hostLog';
import { roundWindowCorners } from '../../sideWindows/cutToShape';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { preventToastOverlap } from '../windows/cornerWindows';
import { createFloatingPanel } from '../windows/createFloatingPanel';
import { getPopupCorner } from './popupCorner';

/**
 * The same numbers as TOAST_SIZE in placeUploadToast.ts. Keep the two equal.
 */
const SIZE = { width: 340, height: 116 };
/** In pixels. Must match the corners of the card that the page draws. */
const CORNER_RADIUS = 12;

interface Events {
  onLoaded: () => void;
  onFailed: () => void;
  onClosed: () => void;
}

/** Opens a window above all others that never takes the keyboard focus. Null when that fails. */
export function openToastWindow({ onLoaded, onFailed, onClosed }: Events): BrowserWindow | null {
  try {
    const { workArea } = screen.getPrimaryDisplay();
    const place = { corner: getPopupCorner(), workArea, toastW: SIZE.width, toastH: SIZE.height };
    const bounds = { ...resolveToastPosition(place), ...SIZE };
    const win = createFloatingPanel(bounds, {
      movable: false,
      focusable: false,
      skipTaskbar: true,
      webPreferences: {
        preload: resolveCaptureBridgePath('uploadToast.js'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
      },
    });
    preventToastOverlap(win);
    roundWindowCorners(win, CORNER_RADIUS);
    // One failed load can be reported twice, by the event and by the rejected promise, but
    // `onFailed` must run only once. A failure also rules out a later `onLoaded`.
    let hasFailed = false;
    const fail = (cause: unknown) => {
      if (hasFailed) return;
      hasFailed = true;
      hostLog.warn('[recorder/toast] page failed to load — falling back to banners', cause);
      onFailed();
    };
    win.webContents.once('did-finish-load', () => !hasFailed && onLoaded());
    // A subframe that fails is ignored, since the toast's own page may still have loaded.
    win.webContents.on('did-fail-load', (_event, _code, description, _address, isMainFrame) => {
      if (isMainFrame) fail(description);
    });
    win.once('closed', onClosed);
    loadSidePage(win, 'upload-toast').catch(fail);
    return win;
  } catch (error) {
    hostLog.error('[recorder/toast] could not create the toast window', error);
    return null;
  }
}
