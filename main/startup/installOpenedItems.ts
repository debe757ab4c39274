import { app } from 'electron';
import { hostLog } from '../hostLog';
import { handleDeepLink } from '../links/handleDeepLink';
import { filesFromArguments, openFilesWhenReady } from './hostFeatures';

/** Files and links that the system opens with the application. */
export function installOpenedItems(launchArguments: readonly string[], platform = process.platform): void {
  app.on('open-file', (event, filePath) => {
    event.preventDefault();
    hostLog.info('[openWithFile] open-file', { filePath });
    openFilesWhenReady([filePath]);
  });
  app.on('open-url', (event, address) => {
    event.preventDefault();
    handleDeepLink([address]);
  });
  handleDeepLink(launchArguments);
  // macOS hands files over by the event above alone.
  const files = platform === 'darwin' ? [] : filesFromArguments(launchArguments, process.cwd());
  if (files.length === 0) return;
  hostLog.info('[openWithFile] files in launch argv', { count: files.length });
  openFilesWhenReady(files);
}
