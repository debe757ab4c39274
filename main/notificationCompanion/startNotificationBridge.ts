import type { BrowserWindow } from 'electron';

export function startNotificationBridge(_hooks: {
  getMainWindow: () => BrowserWindow | null;
  showMainWindow: () => void;
}): void {}
