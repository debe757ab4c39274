/*
 * Creates the tray icon, shares it through `hostState.tray`, and turns its clicks into the main
 * window or the tray menu, depending on the platform.
 */
import { Tray } from 'electron';
import { trayIconImage } from '../applicationIcons';
import { guarded } from '../guarded';
import { popUpTrayMenu } from '../menus/trayMenu';
import { resourcesFolder } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { showMainWindow } from './showMainWindow';

/** Returns the tray icon. It is created only once, because it stays when the main window closes. */
export function ensureTrayIcon(platform = process.platform): Tray {
  // A destroyed icon can't be used again, so it is replaced.
  if (hostState.tray && !hostState.tray.isDestroyed()) return hostState.tray;
  const tray = new Tray(trayIconImage(resourcesFolder));
  tray.on(
    'click',
    guarded('[tray click]', () => {
      if (platform === 'win32') showMainWindow('tray:click');
      else if (platform === 'darwin') popUpTrayMenu();
    }),
  );
  tray.on(
    'right-click',
    guarded('[tray right-click]', () => {
      // On Linux, only the double click does something here.
      if (platform !== 'linux') popUpTrayMenu();
    }),
  );
  tray.on(
    'double-click',
    guarded('[tray double-click]', () => showMainWindow('tray:double-click')),
  );
  hostState.tray = tray;
  return tray;
}
