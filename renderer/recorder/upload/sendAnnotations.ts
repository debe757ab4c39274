import {
  ANNOTATIONS_FORMAT,
  type AnnotationsSidecar,
  annotationsSavedAt,
  parseAnnotationsSidecar,
} from '../../../common/annotationsFile';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { readFileAsDataURL } from '../../foundation/utils/dataUrls';
import { sleep } from '../../foundation/utils/timing';
import { posterSize } from '../../screencapture/thumbnails/posterFrameOf';
import { recorderService } from '../service/recorderService';
import { decodePoster } from './decodePoster';
import { UploadFailedError } from './UploadSteps';
import type { UploadCapture } from './uploadCaptureAsync';
import type { UploadJob, UploadTarget } from './uploadJob';

/**
 * Keyed by the time at which uploaded annotations were saved: the path of their capture. A retry uses this to recognise
 * the annotations that the failed upload has sent.
 */
export const sentAnnotations = new Map<string, string>();

const PAUSES_MS = [0, 1000, 4000];
const POSTER_QUALITY = 0.8;

/** Tries `send` up to three times, because others can see the old annotations or the old preview until it succeeds. */
async function insist<Result>(send: () => Promise<Result | undefined>): Promise<Result | undefined> {
  for (const pause of PAUSES_MS) {
    await sleep(pause);
    const response = await send();
    if (response) return response;
  }
  return undefined;
}

async function readImage(savedPath: string): Promise<Blob> {
  const file = await platform.recorderBridge.readCaptureImage(savedPath);
  if (!file) throw new Error('The picture could not be read');
  return new Blob([file.bytes], { type: file.contentType });
}

/**
 * Returns an annotations file that contains the screenshot, but no annotations. It replaces the old file in the
 * library.
 */
async function withoutMarks({ savedPath, savedAt }: UploadCapture): Promise<AnnotationsSidecar> {
  const file = await readImage(savedPath);
  const { width, height } = await createImageBitmap(file);
  return {
    format: ANNOTATIONS_FORMAT,
    version: 1,
    createdAt: savedAt,
    image: { width, height },
    original: { dataUrl: await readFileAsDataURL(file) },
    ops: [],
  };
}

/**
 * Returns the annotations file to upload. It doesn't contain the parts of the screenshot that annotations hide. Null
 * when neither this version of the screenshot nor the one in the library has annotations.
 */
async function readMarks(capture: UploadCapture, hasEarlier: boolean): Promise<AnnotationsSidecar | null> {
  const text = await platform.recorderBridge.readAnnotationsBundle(capture.savedPath);
  const own = text ? parseAnnotationsSidecar(text) : null;
  if (!own) return hasEarlier ? withoutMarks(capture) : null;
  const { shareableSidecar } = await import('../../../clips-editor/image/shareableSidecar');
  return shareableSidecar(own);
}

/**
 * True when the annotations in the library were uploaded from this capture, for example by an earlier attempt that then
 * failed.
 */
export async function areOwnAnnotations(marksAt: string, { savedPath, savedAt }: UploadCapture): Promise<boolean> {
  if (marksAt === savedAt || sentAnnotations.get(marksAt) === savedPath) return true;
  const text = await platform.recorderBridge.readAnnotationsBundle(savedPath);
  return text !== null && annotationsSavedAt(text) === marksAt;
}

/**
 * Uploads the annotations of a screenshot. Returns the time at which they were saved, or undefined when nothing was
 * uploaded. Throws when old annotations could not be replaced, because they may show what the new version hides.
 */
export async function sendAnnotations(
  { capture, ownToken }: UploadJob,
  { recordingId, hasEarlierMarks = false }: UploadTarget,
): Promise<string | undefined> {
  const send = (text: string) => recorderService.uploadAnnotations(ownToken(), recordingId, text);
  try {
    const marks = await readMarks(capture, hasEarlierMarks);
    if (!marks) return undefined;
    const text = JSON.stringify(marks);
    const attached = hasEarlierMarks ? await insist(() => send(text)) : await send(text);
    const outcome = attached ? 'attached' : 'not attached';
    log.info('[recorder/upload] annotations bundle', outcome, { recordingId, bytes: text.length });
    if (attached) {
      sentAnnotations.set(marks.createdAt, capture.savedPath);
      return marks.createdAt;
    }
  } catch (failure) {
    log.warn('[recorder/upload] annotations bundle failed', failure);
  }
  if (hasEarlierMarks) throw new UploadFailedError('network');
  return undefined;
}

/**
 * Returns a small preview of the image. It is black when the image can't be read, for example because it is too large.
 */
async function drawPoster(savedPath: string): Promise<Blob | null> {
  const file = await readImage(savedPath).catch(() => null);
  const image = await createImageBitmap(file ?? document.createElement('canvas'));
  const size = posterSize(image);
  const canvas = Object.assign(document.createElement('canvas'), size);
  canvas.getContext('2d')?.drawImage(image, 0, 0, size.width, size.height);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', POSTER_QUALITY));
}

/**
 * Uploads a small preview image. Throws when the upload can't replace an old preview, because that may show what the
 * new version hides.
 */
export async function sendPoster(
  { capture, ownToken }: UploadJob,
  { recordingId, hasEarlierPoster = false }: UploadTarget,
): Promise<void> {
  const poster = hasEarlierPoster ? await drawPoster(capture.savedPath) : decodePoster(capture.thumbnailDataUrl);
  const send = (image: Blob) => recorderService.uploadThumbnail(ownToken(), recordingId, image);
  if (!poster) return;
  if (!hasEarlierPoster) await send(poster);
  else if (!(await insist(() => send(poster)))) throw new UploadFailedError('network');
}
