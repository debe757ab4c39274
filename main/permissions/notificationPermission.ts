/*
 * Creates the one shared notification permission from the real platform, kernel version and shell,
 * and lets pages use part of it. Pages can read the status and open the settings; requesting
 * authorization isn't among the channels registered here.
 */
import { release } from 'node:os';
import { shell } from 'electron';
import { z } from 'zod';
import { handlePageRequest } from '../ipc/pageMessages';
import { createNotificationPermission } from './createNotificationPermission';
import { loadAddon } from './loadAddon';

export const notificationPermission = createNotificationPermission({
  platform: process.platform,
  loadAddon,
  openExternal: (address) => shell.openExternal(address),
  kernelRelease: release(),
});

export function installNotificationPermissionHandlers(): void {
  handlePageRequest('notificationPermission:getStatus', z.tuple([]), () => notificationPermission.getStatus());
  handlePageRequest('notificationPermission:openSettings', z.tuple([]), () => notificationPermission.openSettings());
}
