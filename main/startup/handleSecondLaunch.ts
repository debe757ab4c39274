import { hostLog } from '../hostLog';
import { handleDeepLink } from '../links/handleDeepLink';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { filesFromArguments, openFilesWhenReady } from './hostFeatures';

/**
 * A second launch hands over its arguments and ends. Its relative file names count from its own folder: this instance
 * was started from another one.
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
