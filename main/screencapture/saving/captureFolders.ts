import { homedir } from 'node:os';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { app } from 'electron';
import { CAPTURE_FOLDER_NAME, SECOND_CAPTURE_FOLDER } from '../../../common/captureFiles';
import { isOwnCaptureName } from './captureNames';

export interface CaptureFolder {
  folder: string;
  /**
   * True for a folder that other programs use too. Only files with names like Image-2025-03-04-09-05-07.png count as
   * captures there, and subfolders are ignored.
   */
  ownNamesOnly: boolean;
}

function picturesFolder(): string {
  try {
    return app.getPath('pictures');
  } catch {
    return join(homedir(), 'Pictures');
  }
}

export function defaultSaveDir(): string {
  return join(picturesFolder(), CAPTURE_FOLDER_NAME);
}

/** Returns all folders that contain captures. New captures are saved only in the first one. */
export function captureSaveRoots(): CaptureFolder[] {
  return [
    { folder: defaultSaveDir(), ownNamesOnly: false },
    { folder: join(homedir(), ...SECOND_CAPTURE_FOLDER), ownNamesOnly: true },
  ];
}

export function isPathInside(root: string, path: string): boolean {
  const [outer, inner] = [resolve(root), resolve(path)];
  return inner === outer || inner.startsWith(outer.endsWith(sep) ? outer : outer + sep);
}

function isInsideSaveRoot({ folder, ownNamesOnly }: CaptureFolder, path: string): boolean {
  if (!isPathInside(folder, path)) return false;
  const file = resolve(path);
  return !ownNamesOnly || (dirname(file) === resolve(folder) && isOwnCaptureName(basename(file)));
}

/** Returns the capture folder that contains the file, or null. */
export function saveRootFor(path: string): CaptureFolder | null {
  return captureSaveRoots().find((root) => isInsideSaveRoot(root, path)) ?? null;
}
