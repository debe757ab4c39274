import { chooseOwnFiles } from './chooseOwnFiles';
import { choosePortalFiles } from './choosePortalFiles';
import { chooseProgramFiles } from './chooseProgramFiles';
import { type FileRequest, rememberFolder } from './FileRequest';

/** Shows the desktop's file dialog, or the app's own if the desktop has none. */
export async function chooseFiles(request: FileRequest): Promise<string[]> {
  const chosen =
    (await choosePortalFiles(request)) ?? (await chooseProgramFiles(request)) ?? (await chooseOwnFiles(request));
  if (chosen[0]) rememberFolder(chosen[0]);
  return chosen;
}
