import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, BrowserWindow, nativeTheme } from 'electron';
import { z } from 'zod';
import { replaceFileSync } from '../../common/host/replaceFile';
import { hostLog } from '../hostLog';
import { fromOwnPage, handlePageRequest } from './pageMessages';

/**
 * Sets the appearance of the app to `mode`, unless the app already looks like that. Setting it anyway would stop the
 * app from following the system.
 */
function fixAppearance(mode: string | undefined): boolean | undefined {
  if (!mode) return undefined;
  const isOther =
    (mode === 'light' && nativeTheme.shouldUseDarkColors) || (mode === 'dark' && !nativeTheme.shouldUseDarkColors);
  if (isOther) nativeTheme.themeSource = mode as 'light' | 'dark';
  return nativeTheme.shouldUseDarkColors;
}

const keptFile = () => join(app.getPath('userData'), 'appearance');

function keptAppearance(): string | undefined {
  try {
    return readFileSync(keptFile(), 'utf8');
  } catch {
    return undefined;
  }
}

function keepAppearance(mode: string): void {
  try {
    if (mode !== keptAppearance()) replaceFileSync(keptFile(), mode);
  } catch (error) {
    hostLog.warn(`[main/ipc] appearance not kept: ${error}`);
  }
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
  // Applies the saved appearance, because the splash screen and the main window open before a page can set it.
  fixAppearance(keptAppearance());
  handlePageRequest('dark-mode:toggle', z.tuple([z.string().optional()]), (_event, mode) => {
    if (mode) keepAppearance(mode);
    return fixAppearance(mode);
  });
  handlePageRequest('dark-mode:system', z.tuple([]), () => {
    keepAppearance('system');
    nativeTheme.themeSource = 'system';
  });
  handlePageRequest('theme:is-dark', z.tuple([]), () => nativeTheme.shouldUseDarkColors, { from: fromOwnPage });
  nativeTheme.on('updated', tellAllWindows);
}
