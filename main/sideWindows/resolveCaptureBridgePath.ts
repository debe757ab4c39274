import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { hostFolder } from '../startup/hostPaths';

function applicationFolders(): string[] {
  try {
    const root = app.getAppPath();
    return [join(root, 'dist'), root, join(root, 'src')];
  } catch {
    return [];
  }
}

const exists = (path: string): boolean => {
  try {
    return existsSync(path);
  } catch {
    return false;
  }
};

/** Returns the path of a preload script for a side window, from the first folder that contains it. */
export function resolveCaptureBridgePath(fileName: string): string {
  const folders = [dirname(dirname(hostFolder)), hostFolder, ...applicationFolders()];
  const candidates = folders.map((folder) => join(folder, 'bridge', 'screencapture', fileName));
  return candidates.find(exists) ?? (candidates[0] as string);
}
