/*
 * Serves requests to read a saved image or video from disk. Each handler pairs a payload check
 * with a reader; images also pass through the annotations lookup, which decides whether the editor
 * gets the original or the finished picture.
 */
import { readFile } from 'node:fs/promises';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CapturedImage } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { handleCapture } from '../captureHost';
import { isFileRequest } from '../payloadChecks';
import { readImage } from '../readImage';
import { readAnnotations } from './readAnnotations';

/**
 * Returns an image for the editor. If it was annotated, returns the original image and the annotations, so that the
 * user can change them.
 */
async function readImageFile(path: string): Promise<CapturedImage> {
  hostLog.info('[IPC:readImageFile] reading:', path);
  const annotated = await readAnnotations(path);
  if (annotated && annotated !== 'unreadable') {
    const { image, original, ops } = annotated;
    hostLog.info('[IPC:readImageFile] annotations bundle found — opening editable', ops.length);
    // The original replaces the annotated picture, because the editor draws `ops` on top again.
    // `capturedAt` is the time of opening, not of the capture.
    return { ...image, dataUrl: original.dataUrl, capturedAt: new Date().toISOString(), annotations: ops };
  }
  const image = await readImage(path);
  if (!image) {
    hostLog.error('[IPC:readImageFile] image is empty or unreadable:', path);
    throw new Error('Could not read image file');
  }
  // The finished picture is still returned, with a flag instead of the original and its
  // annotations.
  return annotated === 'unreadable' ? { ...image, hasUnreadableAnnotations: true } : image;
}

/**
 * Returns the raw bytes. A failed read rejects the request.
 */
async function readVideoFile(path: string): Promise<Uint8Array> {
  hostLog.info('[IPC:readVideoFile] reading:', path);
  return readFile(path);
}

export function installCaptureFileHandlers(): void {
  handleCapture(channels.readVideoFile, isFileRequest, 'Invalid read video file payload', ({ path }) =>
    readVideoFile(path),
  );
  handleCapture(channels.readImageFile, isFileRequest, 'Invalid read image file payload', ({ path }) =>
    readImageFile(path),
  );
}
