import { readFile, stat } from 'node:fs/promises';
import { clipboard, nativeImage, net } from 'electron';
import { annotationsSavedAt } from '../../../common/annotationsFile';
import { captureFileKindOf } from '../../../common/captureFiles';
import { readAtMost } from '../../../common/readAtMost';
import { writeClipboardImage } from '../../clipboard/clipboardService';
import { hostLog } from '../../hostLog';

const MOST_BYTES = 60 * 1024 * 1024;

/** Copies the image and the link as one clipboard entry. Each program pastes the format that it supports. */
export async function copyCaptureWithLink(request: {
  savedPath: string;
  link: string;
}): Promise<{ ok: true; image: boolean }> {
  const image = nativeImage.createFromPath(request.savedPath);
  if (image.isEmpty()) await clipboard.writeText(request.link);
  else await writeClipboardImage(image, request.link);
  return { ok: true, image: !image.isEmpty() };
}

/** Returns the content of an image file. Null for other files, and for images that are too large. */
export async function readCaptureImage(savedPath: string): Promise<{ bytes: Uint8Array; contentType: string } | null> {
  const file = captureFileKindOf(savedPath);
  if (file?.kind !== 'image') return null;
  try {
    if ((await stat(savedPath)).size > MOST_BYTES) return null;
    return { bytes: await readFile(savedPath), contentType: file.contentType };
  } catch (error) {
    hostLog.warn('[recorder] read capture image failed', error);
    return null;
  }
}

/** Downloads a recording's annotations from the cloud. Null when they are missing, invalid or too large. */
export async function fetchAnnotationsBundle(url: string): Promise<string | null> {
  try {
    const response = await net.fetch(url);
    if (!response.ok) {
      hostLog.warn('[recorder] annotations bundle fetch failed', response.status);
      return null;
    }
    const content = await readAtMost(response, MOST_BYTES);
    if (!content) {
      hostLog.warn('[recorder] annotations bundle too large');
      return null;
    }
    const text = new TextDecoder().decode(content);
    return annotationsSavedAt(text) === null ? null : text;
  } catch (error) {
    hostLog.warn('[recorder] annotations bundle fetch threw', error);
    return null;
  }
}
