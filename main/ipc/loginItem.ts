import { existsSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app, type LoginItemSettings } from 'electron';
import { z } from 'zod';
import { replaceFileSync } from '../../common/host/replaceFile';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { APP_DATA_FOLDER } from '../startup/readHostConfig';
import { fromMainPage, handlePageRequest, onPageMessage } from './pageMessages';

const markerFile = () => join(app.getPath('userData'), 'login-item-default-applied');

/**
 * This file shows that start-at-login was set before. A later start must not replace the user's choice with the
 * default.
 */
export const firstRunMarker = {
  exists(): boolean {
    return existsSync(markerFile());
  },
  write(): void {
    try {
      writeFileSync(markerFile(), new Date().toISOString());
    } catch {
      // If this file can't be written, start-at-login may return to its default after a sign-out.
    }
  },
};

/** Writes the settings to a file that a separate Windows service reads. */
function writeSettingsForService(text: string): void {
  try {
    hostLog.info(`[main/writeSettingsForService] settings = ${text}`);
    replaceFileSync(join(dirname(app.getPath('userData')), APP_DATA_FOLDER, 'settings.json'), text);
  } catch (error) {
    hostLog.error(`[writeSettingsForService] : ${stackOf(error)}`);
  }
}

const off = z.boolean().catch(false);
/** `chosen` is true when the user has just changed the setting. */
const loginItemRequest = z.object({ openAtLogin: off, firstRun: off, chosen: off });

export function applyLoginItem(
  { openAtLogin, firstRun, chosen }: z.output<typeof loginItemRequest>,
  platform = process.platform,
): void {
  // An unpackaged app sets start-at-login only on Linux, because Electron would start without the app on other systems.
  // Even on Linux, the user must have just changed the setting.
  if (!app.isPackaged && !(chosen && platform === 'linux')) {
    hostLog.info('[main/ipc] set-login-item-setting skipped: not a packaged app');
    return;
  }
  if (firstRun && firstRunMarker.exists()) {
    hostLog.info("[main/ipc] set-login-item-setting: first-run default already applied — the person's choice stands");
    return;
  }
  app.setLoginItemSettings({ openAtLogin });
  hostLog.info(`[AUTO LAUNCH SETTING] = ${JSON.stringify({ openAtLogin })}`);
  if (platform === 'win32') writeSettingsForService(JSON.stringify({ AutoLaunch: openAtLogin }));
  firstRunMarker.write();
}

export function installLoginItemHandlers(): void {
  onPageMessage('set-login-item-setting', z.tuple([loginItemRequest]), (_event, request) => applyLoginItem(request), {
    tag: '[main/ipc] set-login-item-setting:',
  });
  handlePageRequest('get-login-item-setting', z.tuple([z.string().optional()]), (_event, field) => {
    const settings = app.getLoginItemSettings();
    return field ? settings[field as keyof LoginItemSettings] : settings;
  });
}

export function installServiceSettingsHandler(): void {
  onPageMessage(
    'write-settings-for-service',
    z.tuple([z.string()]),
    (_event, text) => {
      hostLog.info(`[main/ipc] write-settings-for-service RECEIVE SETTINGS IPC = ${text}`);
      writeSettingsForService(text);
    },
    { from: fromMainPage },
  );
}
