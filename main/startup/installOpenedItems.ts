import { app } from 'electron';
import { hostLog } from '../hostLog';
import { handleDeepLink } from '../links/handleDeepLink';
import { filesFromArguments, openFilesWhenReady } from './hostFeatures';

/** Opens files and links that the operating system passes to the app. */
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
  // On macOS, files arrive only through the `open-file` event, and not as arguments.
  const files = platform === 'darwin' ? [] : filesFromArguments(launchArguments, process.cwd());
  if (files.length === 0) return;
  hostLog.info('[openWithFile] files in launch argv', { count: files.length });
  openFilesWhenReady(files);
}
