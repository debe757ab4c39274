import { lstatSync, readlinkSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { cacheFolderOf } from './cacheFolderOf';

export const defaultProfileOf = (userData: string): string => join(userData, 'Chromium');

function storageLinks(userData: string) {
  const profile = defaultProfileOf(userData);
  const folders = { 'Local Storage': profile, Cache: cacheFolderOf(profile) };
  return Object.entries(folders).map(([name, folder]) => {
    const path = join(userData, name);
    const found = lstatSync(path, { throwIfNoEntry: false });
    return { path, found, target: join(folder, 'Default', name) };
  });
}

/**
 * Adds links to Chromium's storage folders, because Electron apps expect these folders directly in their data folder.
 */
export function linkStorageFolders(userData: string): void {
  for (const { path, found, target } of storageLinks(userData)) if (!found) symlinkSync(target, path);
}

/** Makes the symbolic links in a copied data folder lead to its own files instead of the original's. */
export function renewStorageLinks(userData: string): void {
  for (const { path, found, target } of storageLinks(userData)) {
    if (!found?.isSymbolicLink() || readlinkSync(path) === target) continue;
    rmSync(path);
    symlinkSync(target, path);
  }
}
