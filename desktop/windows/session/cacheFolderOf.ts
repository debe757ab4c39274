import { homedir } from 'node:os';
import { join, relative } from 'node:path';

/**
 * Returns the folder of Chromium's cache. This is the profile itself, or a folder in the desktop's cache if the profile
 * is among the user's settings.
 */
export function cacheFolderOf(profileFolder: string): string {
  const { XDG_CONFIG_HOME, XDG_CACHE_HOME } = process.env;
  const place = relative(XDG_CONFIG_HOME || join(homedir(), '.config'), profileFolder);
  return place.startsWith('..') ? profileFolder : join(XDG_CACHE_HOME || join(homedir(), '.cache'), place);
}
