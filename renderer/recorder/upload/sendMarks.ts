import {
  ANNOTATIONS_FORMAT,
  type AnnotationsSidecar,
  marksTimeOf,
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
 * Annotations that this page has uploaded: the path of their capture, keyed by the time at which they were saved. This
 * is how a retry recognises the annotations of a failed upload, even if the user has edited the capture in the
 * meantime.
 */
export const sentMarks = new Map<string, string>();

const PAUSES_MS = [0, 1000, 4000];
const POSTER_QUALITY = 0.8;

/**
 * Tries three times, because others can see the earlier annotations or preview until `send` succeeds. `send` returns
 * undefined after an error.
 */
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
 * Returns an annotations file that contains no annotations, but only the finished screenshot. It replaces the earlier
 * file in the library. It also contains the time at which the capture was saved, so that an interrupted upload is
 * recognised after a restart.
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
 * Returns the annotations to upload, without anything that others must not see. Null when the screenshot has no
 * annotations and the library has none to replace.
 */
async function readMarks(capture: UploadCapture, hasEarlier: boolean): Promise<AnnotationsSidecar | null> {
  const text = await platform.recorderBridge.readAnnotationsBundle(capture.savedPath);
  const own = text ? parseAnnotationsSidecar(text) : null;
  if (!own) return hasEarlier ? withoutMarks(capture) : null;
  const { shareableSidecar } = await import('../../../clips-editor/image/shareableSidecar');
  return shareableSidecar(own);
}

/**
 * True when the annotations in the library come from this capture. This happens when an earlier upload has sent them,
 * but has failed or was interrupted afterwards.
 */
export async function areOwnMarks(marksAt: string, { savedPath, savedAt }: UploadCapture): Promise<boolean> {
  if (marksAt === savedAt || sentMarks.get(marksAt) === savedPath) return true;
  const text = await platform.recorderBridge.readAnnotationsBundle(savedPath);
  return text !== null && marksTimeOf(text) === marksAt;
}

/**
 * Uploads the annotations of a screenshot, so that it can be edited on other devices too. Returns the time at which
 * they were saved, or undefined when nothing was uploaded. Throws when earlier annotations in the library could not be
 * replaced, because others could still see what the new version hides.
 */
export async function sendMarks(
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
      sentMarks.set(marks.createdAt, capture.savedPath);
      return marks.createdAt;
    }
  } catch (failure) {
    log.warn('[recorder/upload] annotations bundle failed', failure);
  }
  if (hasEarlierMarks) throw new UploadFailedError('network');
  return undefined;
}

/**
 * Returns a small preview. Null when the image is too large to be read. A preview of such an image would show no
 * details anyway.
 */
async function drawPoster(savedPath: string): Promise<Blob | null> {
  const file = await readImage(savedPath).catch(() => null);
  if (!file) return null;
  const image = await createImageBitmap(file);
  const size = posterSize(image);
  const canvas = Object.assign(document.createElement('canvas'), size);
  canvas.getContext('2d')?.drawImage(image, 0, 0, size.width, size.height);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', POSTER_QUALITY));
}

/**
 * Uploads a small preview for lists. Throws when the preview of an earlier version could not be replaced, because
 * others could still see that version in it.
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
