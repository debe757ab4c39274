import { app } from 'electron';
import { installNavigationGuard } from '../links/navigationGuard';
import { attachTextContextMenu } from '../menus/attachTextContextMenu';
import { handlePermissionRequests } from '../permissions/handlePermissionRequests';
import { appRoot, devOrigins } from './hostPaths';

export function guardNewWindows(): void {
  const places = { appRoot, devOrigins: devOrigins() };
  app.on('session-created', (partition) => handlePermissionRequests(partition));
  app.on('browser-window-created', (_event, win) => {
    installNavigationGuard(win.webContents, places);
    attachTextContextMenu(win.webContents);
    // Our pages don't use `<webview>`. A foreign page inside one could get more rights than our own pages.
    win.webContents.on('will-attach-webview', (event) => event.preventDefault());
  });
}
