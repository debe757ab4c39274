import { videoBitrate } from '../../common/recordingFormat';
import { drawAnnotation, plainFrame } from '../draw/drawAnnotation';
import { editorLog } from '../editorLog';
import { annotationShapes, isVisibleAt, type VideoAnnotation } from './annotations/videoAnnotations';
import { encodeSound } from './export/encodeSound';
import { PictureEncoder } from './export/PictureEncoder';
import { playSegment } from './export/playSegment';
import { writeWebm } from './export/writeWebm';
import { seekMedia, waitForMediaEvent } from './mediaEvents';
import { type ClipSegment, keptDuration } from './segments/clipSegments';
import { FRAMES_PER_SECOND, type VideoSavePayload } from './videoSavePayload';

const TAG = '[screencapture/videoExport]';
const FALLBACK_SIZE = { width: 1280, height: 720 };
const FRAME_LIMIT_MS = 2000;
const SAME_TIME = 0.01;
/** Recordings that don't tell their length are asked for this moment, which makes the player look for their end. */
const BEYOND_THE_END = 1_000_000;

export const exportBitrate = (width: number, height: number, fps = FRAMES_PER_SECOND): number =>
  videoBitrate(Math.max(1, width), Math.max(1, height), Math.max(1, fps));

/** Draws over a frame, whose pixels are `sx` and `sy` to one of the record's. */
export function drawExportAnnotation(
  context: CanvasRenderingContext2D,
  record: VideoAnnotation,
  sx: number,
  sy: number,
): void {
  const frame = plainFrame(context.canvas);
  for (const shape of annotationShapes(record, sx, sy)) drawAnnotation(context, shape, frame, (sx + sy) / 2);
}

/** Chromium tells how much sound it has decoded, also while none is to be heard. */
interface CountingPlayer extends HTMLVideoElement {
  webkitAudioDecodedByteCount: number;
}

async function openPlayer(player: HTMLVideoElement, address: string): Promise<void> {
  player.playsInline = true;
  // Its sound is taken from the file.
  player.muted = true;
  player.preload = 'auto';
  const ready = waitForMediaEvent(player, 'loadedmetadata');
  player.src = address;
  await ready;
  if (Number.isFinite(player.duration) && player.duration > 0) return;
  await seekMedia(player, BEYOND_THE_END).catch(() => {});
  await seekMedia(player, 0).catch(() => {});
}

/** Resolves when the player shows the moment. */
async function showMoment(player: HTMLVideoElement, time: number): Promise<void> {
  if (player.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && Math.abs(player.currentTime - time) < SAME_TIME)
    return;
  const shown = new Promise<void>((resolve) => void player.requestVideoFrameCallback(() => resolve()));
  const limit = new Promise<void>((resolve) => setTimeout(resolve, FRAME_LIMIT_MS));
  await seekMedia(player, time);
  await Promise.race([shown, limit]);
}

/** What paints the picture that the player shows, with all that is drawn over it then. */
function createPainter(player: HTMLVideoElement, payload: VideoSavePayload) {
  const canvas = document.createElement('canvas');
  const width = player.videoWidth || Math.round(payload.renderWidth) || FALLBACK_SIZE.width;
  const height = player.videoHeight || Math.round(payload.renderHeight) || FALLBACK_SIZE.height;
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Could not create export canvas context');
  const [sx, sy] = [width / (payload.renderWidth || width), height / (payload.renderHeight || height)];
  const paint = (time: number) => {
    context.drawImage(player, 0, 0, width, height);
    for (const record of payload.annotations) {
      if (isVisibleAt(record, time)) drawExportAnnotation(context, record, sx, sy);
    }
  };
  return { canvas, paint };
}

/**
 * Plays what an edit keeps, draws over it, and writes both as a new clip. Each picture is encoded for itself: a recorder
 * that takes them as they pass would lose most of them on a busy machine, and call the rest a film.
 */
export async function exportEditedVideo(address: string, payload: VideoSavePayload, film: Blob): Promise<Blob> {
  const fps = payload.fpsHint > 0 ? payload.fpsHint : FRAMES_PER_SECOND;
  const player = document.createElement('video');
  let pictures: PictureEncoder | null = null;
  try {
    await openPlayer(player, address);
    const { canvas, paint } = createPainter(player, payload);
    const { width, height } = canvas;
    const encoder = await PictureEncoder.open(canvas, exportBitrate(width, height, fps), fps);
    pictures = encoder;
    const length = Number.isFinite(player.duration) ? player.duration : 0;
    const segments: ClipSegment[] = payload.segments.length > 0 ? payload.segments : [{ start: 0, end: length }];
    const details = { segments: segments.length, annotations: payload.annotations.length };
    editorLog.info(TAG, 'exporting', { ...details, size: `${width}x${height}` });

    let soundFailure: Error | null = null;
    const sound = encodeSound(film, segments).catch((error: Error) => {
      soundFailure = error;
      return null;
    });
    /** A film that is heard must not be saved silent. */
    const checkSound = () => {
      if (soundFailure && (player as CountingPlayer).webkitAudioDecodedByteCount > 0) throw soundFailure;
    };
    let written = 0;
    for (const segment of segments) {
      const add = (time: number) => {
        checkSound();
        paint(time);
        encoder.add(1000 * (written + time - segment.start));
      };
      await showMoment(player, segment.start);
      add(segment.start);
      await playSegment({ player, segment, fps, isBusy: () => encoder.isBusy, onPicture: add });
      written += segment.end - segment.start;
    }
    const [pictureTrack, soundTrack] = [await encoder.finish(), await sound];
    checkSound();
    const video = writeWebm(pictureTrack, soundTrack, 1000 * keptDuration(segments));
    editorLog.info(TAG, 'export complete', { sizeBytes: video.size });
    return video;
  } finally {
    pictures?.close();
    player.pause();
    // Otherwise the page keeps the file.
    player.removeAttribute('src');
    player.load();
  }
}
