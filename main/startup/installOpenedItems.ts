import { app } from 'electron';
import { hostLog } from '../hostLog';
import { handleDeepLink } from '../links/handleDeepLink';
import { filesFromArguments, openFilesWhenReady, parseNoteDeepLink } from './hostFeatures';
import { hostState } from './hostState';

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
  // A link to a note also works if its scheme is in capital letters, which `handleDeepLink` ignores.
  const noteId = launchArguments.map(parseNoteDeepLink).find((id) => id !== null);
  if (noteId) hostState.noteLinks?.deliver(noteId);
  else handleDeepLink(launchArguments);
  // On macOS, files arrive only through the `open-file` event, and not as arguments.
  const files = platform === 'darwin' ? [] : filesFromArguments(launchArguments, process.cwd());
  if (files.length === 0) return;
  hostLog.info('[openWithFile] files in launch argv', { count: files.length });
  openFilesWhenReady(files);
}
