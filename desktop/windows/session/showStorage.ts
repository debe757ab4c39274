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

/** Applications look for these folders beside their own files. */
export function showStorage(userData: string): void {
  for (const { path, found, target } of storageLinks(userData)) if (!found) symlinkSync(target, path);
}

/** In a copied data folder the links lead to the old one, whose files the application would change. */
export function renewStorageLinks(userData: string): void {
  for (const { path, found, target } of storageLinks(userData)) {
    if (!found?.isSymbolicLink() || readlinkSync(path) === target) continue;
    rmSync(path);
    symlinkSync(target, path);
  }
}
