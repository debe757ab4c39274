import { homedir } from 'node:os';
import { join, relative } from 'node:path';

/**
 * Returns the folder of Chromium's cache. Normally, this is the profile folder itself. If the profile is in the user's
 * settings folder, the cache is in the desktop's cache folder.
 */
export function cacheFolderOf(profileFolder: string): string {
  const { XDG_CONFIG_HOME, XDG_CACHE_HOME } = process.env;
  const place = relative(XDG_CONFIG_HOME || join(homedir(), '.config'), profileFolder);
  return place.startsWith('..') ? profileFolder : join(XDG_CACHE_HOME || join(homedir(), '.cache'), place);
}
