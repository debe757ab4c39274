import { existsSync } from 'node:fs';
import { BrowserWindow, type BrowserWindowConstructorOptions, nativeTheme } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import { resolveHostZozuriHtmlPath } from '../toast/resolveHostZozuriHtmlPath';

const LONGEST_HIDDEN_MS = 5000;

export interface LibraryWindowOptions {
  log?: (message: string, details?: unknown) => void;
  /** Path of the window's page. Without a path, the host's page with the default name is used. */
  htmlPath?: string | (() => string);
}

interface Request extends LibraryWindowOptions {
  /** Name of the window in the log. */
  name: string;
  page: string;
  bounds: Pick<BrowserWindowConstructorOptions, 'x' | 'y' | 'width' | 'height'>;
  maximizeChanged: (isMaximized: boolean) => void;
  /**
   * Called once when the window can be shown. Also called when the page fails to load or takes too long, because an
   * empty window is better than none.
   */
  show: (win: BrowserWindow, source: string) => void;
  closed: () => void;
}

/** Opens a window of the meeting assistant. The host provides the page for it. */
export function openLibraryWindow(request: Request): BrowserWindow {
  const { name, page, bounds, htmlPath, log = console.log, maximizeChanged } = request;
  const win = new BrowserWindow({
    ...bounds,
    frame: false,
    resizable: true,
    hasShadow: true,
    show: false,
    acceptFirstMouse: true,
    backgroundColor: nativeTheme.shouldUseDarkColors ? '#1a1a1a' : '#f5f5f5',
    webPreferences: { contextIsolation: true, nodeIntegration: false, sandbox: true },
  });
  let isShown = false;
  function show(source: string) {
    clearTimeout(timer);
    if (isShown || win.isDestroyed()) return;
    isShown = true;
    request.show(win, source);
  }
  const timer = setTimeout(() => show('timeout'), LONGEST_HIDDEN_MS);
  win.once('ready-to-show', () => show('ready-to-show'));
  win.webContents.once('did-fail-load', (_event, code, description) => {
    log(`[zozuri] ${name} did-fail-load: ${code} ${description}`);
    show('did-fail-load');
  });
  win.on('maximize', () => maximizeChanged(true));
  win.on('unmaximize', () => maximizeChanged(false));
  win.on('restore', () => maximizeChanged(false));
  win.once('closed', () => {
    clearTimeout(timer);
    log(`[zozuri] zozuri ${name} closed`);
    request.closed();
  });
  const given = typeof htmlPath === 'function' ? htmlPath() : htmlPath;
  const path = given || resolveHostZozuriHtmlPath(page);
  log(`[zozuri] loading ${name} path: ${path} (exists: ${existsSync(path)})`);
  win.loadFile(path).catch((error) => {
    log(`[zozuri] ${name} loadFile failed: ${messageOf(error)}`);
    show('loadFile failed');
  });
  return win;
}

export const isAlive = (win: BrowserWindow | null): win is BrowserWindow => win !== null && !win.isDestroyed();

export function toggleMaximized(win: BrowserWindow | null): void {
  if (!isAlive(win)) return;
  if (win.isMaximized()) win.unmaximize();
  else win.maximize();
}
