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

const appearanceFile = () => join(app.getPath('userData'), 'appearance');

function savedAppearance(): string | undefined {
  try {
    return readFileSync(appearanceFile(), 'utf8');
  } catch {
    return undefined;
  }
}

function saveAppearance(mode: string): void {
  try {
    if (mode !== savedAppearance()) replaceFileSync(appearanceFile(), mode);
  } catch (error) {
    hostLog.warn(`[main/ipc] appearance not kept: ${error}`);
  }
}

function notifyAllWindows(): void {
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
  fixAppearance(savedAppearance());
  handlePageRequest('dark-mode:toggle', z.tuple([z.string().optional()]), (_event, mode) => {
    if (mode) saveAppearance(mode);
    return fixAppearance(mode);
  });
  handlePageRequest('dark-mode:system', z.tuple([]), () => {
    saveAppearance('system');
    nativeTheme.themeSource = 'system';
  });
  handlePageRequest('theme:is-dark', z.tuple([]), () => nativeTheme.shouldUseDarkColors, { from: fromOwnPage });
  nativeTheme.on('updated', notifyAllWindows);
}
