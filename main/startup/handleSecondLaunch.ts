import { hostLog } from '../hostLog';
import { handleDeepLink } from '../links/handleDeepLink';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { filesFromArguments, openFilesWhenReady } from './hostFeatures';

/**
 * Called when the user starts the app again while it is running. Opens the given files. Without files, shows the main
 * window and opens the given link.
 */
export function handleSecondLaunch(argv: readonly string[], workingFolder: string): void {
  const files = filesFromArguments(argv.slice(1), workingFolder);
  if (files.length > 0) {
    openFilesWhenReady(files);
    return;
  }
  showMainWindow('second-instance');
  hostLog.info('handleDeepLink Before');
  handleDeepLink(argv);
  hostLog.info('handleDeepLink After');
}
