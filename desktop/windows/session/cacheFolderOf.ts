import { homedir } from 'node:os';
import { join, relative } from 'node:path';

/**
 * Returns the folder of Chromium's cache. For a profile below `~/.config`, this is the same path below `~/.cache`. Any
 * other profile contains its own cache.
 */
export function cacheFolderOf(profileFolder: string): string {
  const { XDG_CONFIG_HOME, XDG_CACHE_HOME } = process.env;
  const place = relative(XDG_CONFIG_HOME || join(homedir(), '.config'), profileFolder);
  return place.startsWith('..') ? profileFolder : join(XDG_CACHE_HOME || join(homedir(), '.cache'), place);
}
