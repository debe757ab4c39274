import { app } from 'electron';
import { overlayIconImage, trayIconImage } from '../applicationIcons';
import { hostLog } from '../hostLog';
import { resourcesFolder } from '../startup/hostPaths';
import { getMainWindow, hostState } from '../startup/hostState';
import { type BounceKind, bounceDock } from './bounceDock';

let lastBadgeCount: number | null = null;

const report = (error: unknown) => hostLog.error('[setBadge] ipc: ', error);

function showOnWindows(count: number, flash: boolean, stop: boolean): void {
  hostState.overlayBadge?.update(count).catch(report);
  hostState.tray?.setImage(count > 0 ? overlayIconImage(resourcesFolder) : trayIconImage(resourcesFolder));
  if (stop || flash) getMainWindow()?.flashFrame(!stop);
}

/**
 * On Windows and macOS, shows the number of unread chats. If the page requests it, also flashes the window or bounces
 * the dock icon.
 */
export function setBadge(
  value: unknown,
  flash: boolean,
  stop: boolean,
  bounces = 1,
  kind: BounceKind = 'informational',
  platform = process.platform,
): void {
  try {
    const count = Number(value) || 0;
    if (count !== lastBadgeCount) {
      lastBadgeCount = count;
      hostLog.info('[badge] count → ', count);
    }
    if (platform === 'win32') showOnWindows(count, flash, stop);
    if (platform === 'darwin') {
      app.setBadgeCount(count);
      if (stop) bounceDock(false);
      else if (flash) bounceDock(true, bounces, kind);
    }
  } catch (error) {
    report(error);
  }
}
