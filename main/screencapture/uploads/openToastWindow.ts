import type { BrowserWindow } from 'electron';
import { hostLog } from '../../hostLog';
import { cutToRound } from '../../sideWindows/cutToShape';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { createFloatingPanel } from '../windows/createFloatingPanel';
import { placeUploadToast } from './placeUploadToast';

/** As the page draws its card. */
const CORNER_RADIUS = 12;

interface Events {
  onLoaded: () => void;
  onFailed: () => void;
  onClosed: () => void;
}

/** Floats over everything and never takes the keyboard; null when there can be no window. */
export function openToastWindow({ onLoaded, onFailed, onClosed }: Events): BrowserWindow | null {
  try {
    const win = createFloatingPanel(placeUploadToast(), {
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
    cutToRound(win, CORNER_RADIUS);
    let hasFailed = false;
    const fail = (cause: unknown) => {
      if (hasFailed) return;
      hasFailed = true;
      hostLog.warn('[recorder/toast] page failed to load — falling back to banners', cause);
      onFailed();
    };
    win.webContents.once('did-finish-load', () => !hasFailed && onLoaded());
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
