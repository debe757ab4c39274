import { BrowserWindow, type BrowserWindowConstructorOptions, type Rectangle } from 'electron';
import { keepAlwaysOnTop } from './keepAlwaysOnTop';

/** Creates a hidden, frameless window that stays above all others. Except on Linux, it doesn't appear in captures. */
export function createFloatingPanel(bounds: Rectangle, options: BrowserWindowConstructorOptions = {}): BrowserWindow {
  const win = new BrowserWindow({
    ...bounds,
    frame: false,
    transparent: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    alwaysOnTop: true,
    roundedCorners: false,
    hasShadow: false,
    show: false,
    ...(process.platform === 'darwin' ? { type: 'panel' } : { skipTaskbar: true }),
    ...options,
  });
  keepAlwaysOnTop(win, { protect: true });
  return win;
}
