import { constants } from 'node:fs';
import { copyFile, mkdir, rename, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type AnnotationsSidecar, annotationsPathFor, serializeAnnotations } from '../../../common/annotationsFile';
import type { ImageFormat, SaveImageRequest, SaveVideoRequest } from '../../../common/captureRecords';
import { replaceFile, replaceFiles } from '../../../common/host/replaceFile';
import { isStaged } from '../editor/stageRecording';
import { saveRootFor } from './captureFolders';
import { encodeImage } from './encodeImage';
import { newCapture } from './newCapture';

/** Called with the target path before anything is written there. */
export type OnPlace = (path: string) => Promise<unknown>;
export const ignorePath: OnPlace = async () => {};

/** Saves a screenshot. Overwrites the file at `replacePath` if that is a capture, otherwise creates a new file. */
export async function saveImage(
  request: SaveImageRequest,
  onPlace = ignorePath,
): Promise<{ savedPath: string; editable: boolean }> {
  const { dataUrl, format, replacePath } = request;
  const annotations = request.annotations as AnnotationsSidecar | undefined;
  const write = async (savedPath: string, as: ImageFormat) => {
    const image = encodeImage(dataUrl, as);
    if (!image) throw new Error('Saved image data is empty');
    await onPlace(savedPath);
    const besidePath = annotationsPathFor(savedPath);
    if (!annotations?.ops.length) {
      await replaceFile(savedPath, image);
      // The annotations file contains the old image. If the file stayed, the editor would open the old image instead of
      // the new one.
      await rm(besidePath, { force: true }).catch(() => {});
      return { savedPath, editable: false };
    }
    // Saves both files or none. If only the annotated image was saved, the original image would be lost.
    await replaceFiles([
      [besidePath, serializeAnnotations(annotations)],
      [savedPath, image],
    ]);
    return { savedPath, editable: true };
  };
  if (!replacePath || !saveRootFor(replacePath)) return newCapture(format, (path) => write(path, format));
  // The folder may have been deleted while the editor was open, so it is created again.
  await mkdir(dirname(replacePath), { recursive: true });
  return write(replacePath, /\.jpe?g$/i.test(replacePath) ? 'jpeg' : 'png');
}

export async function saveVideo(request: SaveVideoRequest, onPlace = ignorePath): Promise<{ savedPath: string }> {
  const { buffer, sourcePath = '' } = request;
  const size = buffer ? buffer.byteLength : (await stat(sourcePath)).size;
  if (size === 0) throw new Error('Saved video data is empty');
  return newCapture(request.format, async (savedPath) => {
    await onPlace(savedPath);
    if (buffer) await replaceFile(savedPath, buffer);
    else await takeOver(sourcePath, savedPath);
    return { savedPath };
  });
}

/**
 * Moves an unsaved recording to its new path, because its old file would otherwise open again after a crash. Copies any
 * other file.
 */
async function takeOver(sourcePath: string, savedPath: string): Promise<void> {
  const isMoved = isStaged(sourcePath);
  try {
    if (isMoved) return await rename(sourcePath, savedPath);
  } catch {
    // Renaming fails if the new path is on another disk. The recording is then copied below.
  }
  await replaceFile(savedPath, (temporary) => copyFile(sourcePath, temporary, constants.COPYFILE_FICLONE));
  if (isMoved) await rm(sourcePath, { force: true }).catch(() => {});
}
