import { app, BrowserWindow } from 'electron';
import { windowIconPath } from '../../applicationIcons';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { stackOf } from '../../guarded';
import { hostLog } from '../../hostLog';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { withinDisplay } from '../../sideWindows/withinDisplay';
import { resourcesFolder } from '../../startup/hostPaths';
import { clearCaptureHandoff } from '../focus/captureFocus';
import { moveToastsAside, registerCornerWindow } from '../windows/cornerWindows';
import { logPage } from '../windows/logPage';
import { type LoadingWindow, PreloadedWindows } from '../windows/PreloadedWindows';

export const SMALLEST = { width: 720, height: 480 };
const USUAL = { width: 1200, height: 820 };
/** Pixels from the top of the page to the lower edge of its buttons. */
const TOOLBAR_HEIGHT = 72;

/** Time after which a preloaded window is closed, in case the capture was cancelled. */
const LONGEST_AHEAD_MS = 180_000;

const ahead = new PreloadedWindows(openHidden);
let clearing: NodeJS.Timeout | undefined;

/** Preloads an editor window during a capture, so that the editor can open at once. */
export function preloadEditorWindow(): void {
  ahead.prepare();
  clearTimeout(clearing);
  clearing = setTimeout(() => ahead.clear(), LONGEST_AHEAD_MS);
  clearing.unref?.();
}

/** Returns an editor window at once. The window appears when its page has rendered. */
export function createEditorWindow(position: { x: number; y: number } | null): BrowserWindow {
  const { window, loaded } = ahead.take();
  if (position) window.setBounds({ ...position, ...withinDisplay(USUAL, position) });
  void loaded.then(() => {
    bringToFront(window);
    keepToastsOffToolbar(window);
  });
  return window;
}

/** Moves toasts away from the buttons. The toast of an upload stays until the server has processed the recording. */
function keepToastsOffToolbar(win: BrowserWindow): void {
  const toolbar = () => {
    if (win.isDestroyed() || !win.isVisible()) return null;
    const { x, y, width } = win.getBounds();
    return { x, y, width, height: win.getContentBounds().y - y + TOOLBAR_HEIGHT };
  };
  win.once('closed', registerCornerWindow({ bounds: toolbar, makeRoom() {} }));
  moveToastsAside();
}

function openHidden(): LoadingWindow {
  const least = withinDisplay(SMALLEST);
  const win = new BrowserWindow({
    ...withinDisplay(USUAL),
    minWidth: least.width,
    minHeight: least.height,
    show: false,
    title: 'Annotation Editor',
    icon: windowIconPath(resourcesFolder),
    backgroundColor: '#ffffff',
    webPreferences: {
      preload: resolveCaptureBridgePath('clipsEditor.js'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      // Exports must continue while the window is in the background.
      backgroundThrottling: false,
    },
  });
  logPage(win, '[screencapture:editor]', '[screencapture:editor:renderer] console');
  const loaded = new Promise<void>((resolve) => win.once('ready-to-show', () => resolve()));
  loadSidePage(win, 'clips-editor').catch((error) => {
    hostLog.error(`[screencapture:editor] page could not be loaded: ${stackOf(error)}`);
  });
  return { window: win, loaded };
}

function bringToFront(win: BrowserWindow): void {
  clearCaptureHandoff();
  if (win.isDestroyed()) return;
  traceWindowRaise('capture:editor:bringToFront', win);
  if (!win.isVisible()) win.show();
  win.moveTop();
  win.focus();
  if (process.platform === 'darwin') app.focus({ steal: true });
}
