import { BrowserWindow, type Rectangle, session } from 'electron';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import type { HostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { isWebAddress } from '../links/isWebAddress';
import { exemptFromNavigationGuard } from '../links/navigationGuard';
import { restrictNavigationToWeb } from '../links/restrictNavigationToWeb';
import { allowCalls } from '../permissions/handlePermissionRequests';
import { withinDisplay } from '../sideWindows/withinDisplay';

/** Chromium's error code for a load that was replaced by another one, for example after a redirect. */
const LOAD_GIVEN_UP = -3;
const SIZE = { width: 815, height: 655 };

let callWindow: BrowserWindow | null = null;
let onCallStateChanged: (isOpen: boolean) => void = () => {};

export const isCallWindowOpen = (): boolean => Boolean(callWindow && !callWindow.isDestroyed());

export function setCallStateListener(listener: (isOpen: boolean) => void): void {
  onCallStateChanged = listener;
}

function reportCallState(log: HostLog): void {
  try {
    onCallStateChanged(isCallWindowOpen());
  } catch (error) {
    log.error('[WebRTC] call-state listener threw', error);
  }
}

function closePrevious(log: HostLog): void {
  if (!callWindow) return;
  log.info('[WebRTC] There is an ongoing webrtc call, closing this one...');
  try {
    if (!callWindow.isDestroyed()) callWindow.close();
  } catch (error) {
    log.error('[close webrtc]', error);
  }
  callWindow = null;
}

/** Opens a call in its own window above the main one. An earlier call is closed first. */
export function openWebRtcWindow(log: HostLog, main: BrowserWindow, bounds: Partial<Rectangle>, address: string): void {
  closePrevious(log);
  const tell = (channel: string, ...values: unknown[]) => {
    if (!main.isDestroyed()) main.webContents.send(channel, ...values);
  };
  const fail = () => {
    tell('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('could_not_connect_session'));
    tell('webrtcFailed');
  };
  if (!isWebAddress(address)) {
    fail();
    tell('webrtcClosed');
    return;
  }
  const { x = 0, y = 0, width = SIZE.width } = { ...main.getBounds(), ...bounds };
  const win = new BrowserWindow({
    ...withinDisplay(SIZE),
    x: Math.round(x + width / 2 - 407),
    y: y + 50,
    parent: main,
    alwaysOnTop: true,
    minimizable: false,
    maximizable: true,
    resizable: true,
    closable: true,
    show: false,
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false, webSecurity: true },
  });
  callWindow = win;
  exemptFromNavigationGuard(win.webContents);
  restrictNavigationToWeb(win.webContents);
  allowCalls(win.webContents);
  win.once('ready-to-show', () => {
    traceWindowRaise('webrtc-window:show(ready-to-show)', win);
    win.show();
  });
  win.on('close', () => {
    tell('webrtcClosed');
    if (callWindow === win) callWindow = null;
    reportCallState(log);
  });
  win.webContents.on('did-fail-load', (_event, code, _description, _address, isMainFrame) => {
    // If only a frame inside the page fails to load, the call can continue. So the window stays open.
    if (!isMainFrame || code === LOAD_GIVEN_UP || win.isDestroyed()) return;
    fail();
    // Hidden first, so that the browser's error page isn't visible while the window closes.
    win.hide();
    win.close();
  });
  win.webContents.setWindowOpenHandler(({ url }) => {
    log.info(`[WebRTC] Trying to load: ${url}`);
    if (url === 'about:blank') win.close();
    return { action: 'deny' };
  });
  session.defaultSession.clearCache().catch((error) => log.warn('[WebRTC] clearing the cache', error));
  // A failed load needs no handling here, because the `did-fail-load` listener reports it.
  win.loadURL(address).catch(() => {});
  reportCallState(log);
}
