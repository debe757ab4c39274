import { readFile, stat } from 'node:fs/promises';
import { clipboard, nativeImage, net } from 'electron';
import { marksTimeOf } from '../../../common/annotationsFile';
import { captureFileKindOf } from '../../../common/captureFiles';
import { readAtMost } from '../../../common/readAtMost';
import { writeClipboardImage } from '../../clipboard/clipboardService';
import { hostLog } from '../../hostLog';

const MOST_BYTES = 60 * 1024 * 1024;

/** One clipboard entry with picture and link: whatever it is pasted into takes what it understands. */
export async function copyCaptureWithLink(request: {
  savedPath: string;
  link: string;
}): Promise<{ ok: true; image: boolean }> {
  const image = nativeImage.createFromPath(request.savedPath);
  if (image.isEmpty()) await clipboard.writeText(request.link);
  else await writeClipboardImage(image, request.link);
  return { ok: true, image: !image.isEmpty() };
}

/** The file of a picture; null for anything else, and for one that is too large to pass on. */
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

/** The annotations of a recording in the cloud, when they are such. */
export async function fetchAnnotationsBundle(url: string): Promise<string | null> {
  try {
    const answer = await net.fetch(url);
    if (!answer.ok) {
      hostLog.warn('[recorder] annotations bundle fetch failed', answer.status);
      return null;
    }
    const content = await readAtMost(answer, MOST_BYTES);
    if (!content) {
      hostLog.warn('[recorder] annotations bundle too large');
      return null;
    }
    const text = new TextDecoder().decode(content);
    return marksTimeOf(text) === null ? null : text;
  } catch (error) {
    hostLog.warn('[recorder] annotations bundle fetch threw', error);
    return null;
  }
}
