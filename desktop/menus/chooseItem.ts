import type { BaseWindow, WebContents } from 'electron';
import { BrowserWindow } from '../windows/BrowserWindow';
import type { MenuItem } from './Menu';

interface Choice {
  window?: BaseWindow | null;
  triggeredByAccelerator?: boolean;
}

/** Runs an item as if the user had chosen it. If no window is given, the item acts on the focused window. */
export function chooseItem(item: MenuItem, { window, triggeredByAccelerator = false }: Choice = {}): void {
  const target = (window ?? BrowserWindow.getFocusedWindow() ?? undefined) as BaseWindow | undefined;
  const page = (target as { webContents?: WebContents } | undefined)?.webContents;
  item.click({ triggeredByAccelerator }, target, page);
}
