import type { CaptureKind } from './captureRecords';

/** Folder in which new captures are saved, inside the user's Pictures folder. */
export const CAPTURE_FOLDER_NAME = 'Dadizi';
/**
 * Another folder that can contain captures, relative to the home folder. Its files count as captures only if they are
 * named like those of the app.
 */
export const SECOND_CAPTURE_FOLDER: readonly string[] = ['Pictures', 'screenshots'];

interface CaptureFileKind {
  contentType: string;
  kind: CaptureKind;
}

/** Keyed by extension. Messages to the user list the extensions in this order. */
export const captureFileKinds: Readonly<Record<string, CaptureFileKind>> = {
  '.webm': { contentType: 'video/webm', kind: 'video' },
  '.mp4': { contentType: 'video/mp4', kind: 'video' },
  '.m4v': { contentType: 'video/mp4', kind: 'video' },
  '.mov': { contentType: 'video/quicktime', kind: 'video' },
  '.png': { contentType: 'image/png', kind: 'image' },
  '.jpg': { contentType: 'image/jpeg', kind: 'image' },
  '.jpeg': { contentType: 'image/jpeg', kind: 'image' },
};

/** Returns the extension in lower case, with its dot. Empty for a name like ".png". */
function extensionOf(path: string): string {
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot).toLowerCase() : '';
}

export function captureFileKindOf(path: string): CaptureFileKind | null {
  const extension = extensionOf(path);
  return Object.hasOwn(captureFileKinds, extension) ? (captureFileKinds[extension] as CaptureFileKind) : null;
}
