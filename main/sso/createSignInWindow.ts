/*
 * Builds the window for a sign-in page and returns it hidden and still empty. The caller attaches
 * its own listeners and then loads the address, after which the window shows itself.
 */
import { BrowserWindow } from 'electron';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { hostTranslator } from '../hostTranslator';
import { exemptFromNavigationGuard } from '../links/navigationGuard';
import { openExternalGuarded } from '../links/openExternalGuarded';
import { withinDisplay } from '../sideWindows/withinDisplay';
import { getMainWindow } from '../startup/hostState';

/**
 * Opens a small window over the main window for a sign-in page. The page has no preload script, so it can't send
 * requests to the host.
 */
export function createSignInWindow(partition?: string): BrowserWindow {
  // The height shrinks on low displays: with a work area 720 pixels high, it is min(700, 720 - 40)
  // = 680. Without a partition, the page uses the default session.
  const win = new BrowserWindow({
    parent: getMainWindow() ?? undefined,
    ...withinDisplay({ width: 620, height: 700 }),
    useContentSize: true,
    center: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    autoHideMenuBar: true,
    backgroundColor: '#ffffff',
    show: false,
    title: hostTranslator.__('sso_window_title'),
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
      ...(partition && { partition }),
    },
  });
  exemptFromNavigationGuard(win.webContents);
  // Keeps the translated title, which the page's own title would otherwise replace.
  win.on('page-title-updated', (event) => event.preventDefault());
  win.webContents.setWindowOpenHandler(({ url }) => {
    void openExternalGuarded(url);
    return { action: 'deny' };
  });
  // Waits for the first rendering, so that no blank window appears.
  win.once('ready-to-show', () => {
    if (win.isDestroyed()) return;
    traceWindowRaise('sso-window:show(ready-to-show)', win);
    win.show();
  });
  return win;
}
