import { homedir } from 'node:os';
import { join, relative } from 'node:path';

/** Chromium lays its cache beside a profile, or into the desktop's folder for caches when the profile lies among settings. */
export function cacheFolderOf(profileFolder: string): string {
  const { XDG_CONFIG_HOME, XDG_CACHE_HOME } = process.env;
  const place = relative(XDG_CONFIG_HOME || join(homedir(), '.config'), profileFolder);
  return place.startsWith('..') ? profileFolder : join(XDG_CACHE_HOME || join(homedir(), '.cache'), place);
}
