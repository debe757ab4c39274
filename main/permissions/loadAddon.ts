/*
 * Finds the native module for notifications on the disk, loads it and checks its shape. A missing
 * file or missing functions give null, while an error during loading reaches the caller.
 */
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join, resolve } from 'node:path';
import { app } from 'electron';
import { hostLog } from '../hostLog';

export interface NotificationAddon {
  getStatus(callback: (status: unknown) => void): void;
  requestAuthorization(callback: (granted: unknown, error: unknown) => void): void;
}

const FILE = 'notification_status.node';

function findAddon(): string {
  if (app.isPackaged) return join(process.resourcesPath, '..', 'software', FILE);
  const folders = [app.getAppPath(), join(app.getAppPath(), '..'), process.cwd()];
  const places = folders.map((folder) => resolve(folder, 'native', 'notification-status', 'dist', FILE));
  // If no candidate exists, the first one is returned anyway, so that the caller can name a path
  // in the log.
  return places.find((path) => existsSync(path)) ?? (places[0] as string);
}

export function loadAddon(): NotificationAddon | null {
  const path = findAddon();
  if (!existsSync(path)) {
    hostLog.info(`[notificationPermission] addon not found at ${path}`);
    return null;
  }
  // An ES module has no require of its own, and Node.js loads .node files through require.
  const addon = createRequire(import.meta.url)(path) as Partial<NotificationAddon>;
  if (typeof addon.getStatus !== 'function' || typeof addon.requestAuthorization !== 'function') {
    hostLog.warn('[notificationPermission] addon is missing expected exports');
    return null;
  }
  return addon as NotificationAddon;
}
