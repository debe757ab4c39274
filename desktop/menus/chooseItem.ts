import type { BaseWindow, WebContents } from 'electron';
import { BrowserWindow } from '../windows/BrowserWindow';
import type { MenuItem } from './Menu';

interface Choice {
  window?: BaseWindow | null;
  triggeredByAccelerator?: boolean;
}

/** Acts as a person's choice of the item; without a window, on the focused one. */
export function chooseItem(item: MenuItem, { window, triggeredByAccelerator = false }: Choice = {}): void {
  const target = (window ?? BrowserWindow.getFocusedWindow() ?? undefined) as BaseWindow | undefined;
  const page = (target as { webContents?: WebContents } | undefined)?.webContents;
  item.click({ triggeredByAccelerator }, target, page);
}
