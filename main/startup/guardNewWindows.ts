import { app } from 'electron';
import { installNavigationGuard } from '../links/navigationGuard';
import { attachTextContextMenu } from '../menus/attachTextContextMenu';
import { answerPermissionRequests } from '../permissions/answerPermissionRequests';
import { appRoot, devOrigins } from './hostPaths';

/** What holds for every window, whoever opens it. */
export function guardNewWindows(): void {
  const places = { appRoot, devOrigins: devOrigins() };
  app.on('session-created', (partition) => answerPermissionRequests(partition));
  app.on('browser-window-created', (_event, win) => {
    installNavigationGuard(win.webContents, places);
    attachTextContextMenu(win.webContents);
    // No page of ours holds another one with rights of its own.
    win.webContents.on('will-attach-webview', (event) => event.preventDefault());
  });
}
