import type { BrowserWindow } from 'electron';

export async function runFirstLaunchPermissions(_getMainWindow: () => BrowserWindow | null): Promise<void> {}
export async function requestNotificationPermissionOnce(): Promise<void> {}
