/*
 * Keeps at most one main window and opens, raises or closes it on request from the host or from
 * the window's own page. The page's requests arrive over channels that are registered once, when
 * the manager is created, so each handler must cope with there being no window. After a window has
 * closed, the next `open` creates a new one.
 */
import { type BrowserWindow, ipcMain, screen } from 'electron';
import { clamp } from '../../../../common/clamp';
import { messageOf } from '../../../../common/messageOf';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import { isAlive, type LibraryWindowOptions, openLibraryWindow, toggleMaximized } from './libraryWindow';

const LARGEST = 1000;
const SMALLEST = { width: 640, height: 680 };
const EDGE = 16;

interface Options extends LibraryWindowOptions {
  listen?: (channel: string, listener: () => void) => void;
}

/** Manages the window that lists the recorded meetings. The host provides the window's page. */
export function createZozuriMainWindowManager({
  listen = (...values) => void ipcMain.on(...values),
  ...options
}: Options = {}) {
  const { log = console.log } = options;
  let win: BrowserWindow | null = null;

  // Drops the message when no window is open; nothing is queued for later.
  function sendToRenderer(channel: string, payload?: unknown): void {
    if (isAlive(win)) win.webContents.send(channel, payload);
  }

  function bringToFront(): void {
    if (!isAlive(win)) return;
    log('[window-raise] zozuri-main-window:bringToFront');
    if (win.isMinimized()) win.restore();
    if (!win.isVisible()) win.show();
    win.focus();
  }

  // Centres the window and keeps a margin. In a work area of 1280 × 800, the width 1248 is cut to
  // 1000 and x is 140, while the height is 768 and y is 16. The smallest size wins over the
  // margin: an area 600 wide still gives a width of 640, with x at 16.
  function bounds() {
    const { width: areaWidth, height: areaHeight } = screen.getPrimaryDisplay().workArea;
    const width = clamp(areaWidth - 2 * EDGE, SMALLEST.width, LARGEST);
    const height = clamp(areaHeight - 2 * EDGE, SMALLEST.height, LARGEST);
    const x = Math.max(EDGE, Math.floor((areaWidth - width) / 2));
    return { width, height, x, y: Math.max(EDGE, Math.floor((areaHeight - height) / 2)) };
  }

  function open(): void {
    if (isAlive(win)) {
      bringToFront();
      return;
    }
    // A failure is logged and not passed on to the caller; `win` then stays without a live window,
    // so `open` can be tried again.
    try {
      win = openLibraryWindow({
        ...options,
        name: 'main window',
        page: 'zozuriMainWindow.html',
        bounds: bounds(),
        maximizeChanged: (isMaximized) => sendToRenderer(channels.mainMaximizeChanged, isMaximized),
        show(opened, source) {
          log('[window-raise] zozuri-main-window:show', { source });
          opened.show();
          log(`[zozuri] zozuri main window displayed (${source})`);
        },
        closed() {
          win = null;
        },
      });
    } catch (error) {
      log(`[zozuri] error creating zozuri main window: ${messageOf(error)}`);
    }
  }

  function close(): void {
    if (isAlive(win)) win.close();
  }

  listen(channels.mainWindowClose, close);
  listen(channels.mainWindowMinimize, () => {
    if (isAlive(win)) win.minimize();
  });
  listen(channels.mainWindowToggleMaximize, () => toggleMaximized(win));
  listen(channels.mainWindowFocus, bringToFront);
  return { open, close, sendToRenderer };
}
