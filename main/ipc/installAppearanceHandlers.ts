import { BrowserWindow, nativeTheme } from 'electron';
import { z } from 'zod';
import { hostLog } from '../hostLog';
import { fromOwnPage, handlePageRequest } from './pageMessages';

/** Leaves a system that looks as asked to itself, so that a later change of the system is still followed. */
function useFixedAppearance(mode: string | undefined): boolean | undefined {
  if (!mode) return undefined;
  const isOther =
    (mode === 'light' && nativeTheme.shouldUseDarkColors) || (mode === 'dark' && !nativeTheme.shouldUseDarkColors);
  if (isOther) nativeTheme.themeSource = mode as 'light' | 'dark';
  return nativeTheme.shouldUseDarkColors;
}

function tellAllWindows(): void {
  for (const win of BrowserWindow.getAllWindows()) {
    try {
      if (!win.isDestroyed()) win.webContents.send('theme:changed', nativeTheme.shouldUseDarkColors);
    } catch (error) {
      hostLog.warn(`[main/ipc] theme:changed send failed: ${error}`);
    }
  }
}

export function installAppearanceHandlers(): void {
  handlePageRequest('dark-mode:toggle', z.tuple([z.string().optional()]), (_event, mode) => useFixedAppearance(mode));
  handlePageRequest('dark-mode:system', z.tuple([]), () => {
    nativeTheme.themeSource = 'system';
  });
  handlePageRequest('theme:is-dark', z.tuple([]), () => nativeTheme.shouldUseDarkColors, { from: fromOwnPage });
  nativeTheme.on('updated', tellAllWindows);
}
