/*
 * Opens an image or a video from disk in the editor that fits its kind. The kind comes from the
 * path alone, and a path without a known kind ends the call before file access is granted. An
 * image is read first and handed over as data, while a video is handed over as a path.
 */
import { basename } from 'node:path';
import { captureFileKindOf } from '../../common/captureFiles';
import { grantFileAccess } from '../grantedFiles';
import { hostLog } from '../hostLog';
import { getEditorWindowManager } from './editor/editorWindows';
import { readImage } from './readImage';

/** Opens the user's own image or video in an editor. The file stays unchanged, because a save creates a new capture. */
export async function openWithFile(path: string): Promise<void> {
  const kind = captureFileKindOf(path)?.kind;
  if (!kind) return;
  grantFileAccess(path);
  try {
    // The `await` has to stay inside the `try`. If the promise were returned without it, a failed
    // opening would bypass the `catch` and reject for the caller.
    await (kind === 'video' ? openVideo(path) : openImage(path));
  } catch (error) {
    hostLog.error('[openWithFile] failed to open', path, error);
  }
}

async function openVideo(path: string): Promise<void> {
  hostLog.info('[openWithFile] opening video', path);
  await getEditorWindowManager().openVideo({
    path,
    name: basename(path),
    filenameTemplate: 'video',
    alreadySaved: true,
    mode: 'annotate',
  });
}

async function openImage(path: string): Promise<void> {
  const image = await readImage(path);
  if (!image) {
    hostLog.error('[openWithFile] image is empty or unreadable', path);
    return;
  }
  const { width, height } = image;
  hostLog.info('[openWithFile] opening image', path, { width, height });
  await getEditorWindowManager().openImage({
    image,
    format: 'png',
    filenameTemplate: 'image',
    title: basename(path),
    alreadySaved: true,
  });
}
