import type { BrowserWindow } from 'electron';

const TOAST_PAGE = '/_zozuriPanel/zozuriToast.html';

/** Whether the window is the toast that announces a meeting. */
export function isZozuriToastWindow(win: BrowserWindow | null | undefined): boolean {
  try {
    return !!win && !win.isDestroyed() && win.webContents.getURL().includes(TOAST_PAGE);
  } catch {
    return false;
  }
}
