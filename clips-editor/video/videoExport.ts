import { FRAMES_PER_SECOND, videoBitrate } from '../../common/recordingFormat';
import { waitForMediaEvent } from '../../renderer/foundation/utils/waitForMediaEvent';
import { drawAnnotation, unscaledFrame } from '../draw/drawAnnotation';
import { editorLog } from '../editorLog';
import { annotationShapes, isVisibleAt } from './annotations/videoAnnotations';
import { encodeSound } from './export/encodeSound';
import { FrameEncoder } from './export/FrameEncoder';
import { forEachFrame } from './export/forEachFrame';
import { playSegment } from './export/playSegment';
import { readRecordedFrames } from './export/readRecordedFrames';
import { writeWebm } from './export/writeWebm';
import { seekMedia } from './seekMedia';
import { type ClipSegment, keptDuration } from './segments/clipSegments';
import type { VideoSavePayload } from './videoSavePayload';

const TAG = '[screencapture/videoExport]';
const FALLBACK_SIZE = { width: 1280, height: 720 };
const FRAME_LIMIT_MS = 2000;
const SAME_TIME = 0.01;
const JUST_AFTER = 0.001;
/**
 * In seconds, later than the end of any video. If a file doesn't contain its length, the player finds it by seeking to
 * this time.
 */
const BEYOND_THE_END = 1_000_000;

const exportBitrate = (width: number, height: number, fps = FRAMES_PER_SECOND): number =>
  videoBitrate(Math.max(1, width), Math.max(1, height), Math.max(1, fps));

/** Chromium's own property. It counts the decoded audio bytes even if the player is muted. */
interface CountingPlayer extends HTMLVideoElement {
  webkitAudioDecodedByteCount: number;
}

async function openPlayer(player: HTMLVideoElement, address: string): Promise<void> {
  player.playsInline = true;
  // The player needs no sound, because the audio is read from the file.
  player.muted = true;
  player.preload = 'auto';
  const ready = waitForMediaEvent(player, 'loadeddata');
  player.src = address;
  await ready;
  if (Number.isFinite(player.duration) && player.duration > 0) return;
  await seekMedia(player, BEYOND_THE_END).catch(() => {});
  await seekMedia(player, 0).catch(() => {});
}

/** Resolves when the player shows the frame at the given time, or after `FRAME_LIMIT_MS` if it doesn't. */
async function showMoment(player: HTMLVideoElement, time: number): Promise<void> {
  if (player.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && Math.abs(player.currentTime - time) < SAME_TIME)
    return;
  const shown = new Promise<void>((resolve) => void player.requestVideoFrameCallback(() => resolve()));
  const limit = new Promise<void>((resolve) => setTimeout(resolve, FRAME_LIMIT_MS));
  await seekMedia(player, time);
  await Promise.race([shown, limit]);
}

/** Returns a canvas, and a function that draws a frame on it, with the annotations that are visible at its time. */
function createPainter(player: HTMLVideoElement, payload: VideoSavePayload) {
  const [canvas, layer] = [document.createElement('canvas'), document.createElement('canvas')];
  const width = player.videoWidth || Math.round(payload.renderWidth) || FALLBACK_SIZE.width;
  const height = player.videoHeight || Math.round(payload.renderHeight) || FALLBACK_SIZE.height;
  for (const one of [canvas, layer]) Object.assign(one, { width, height });
  const [context, drawings] = [canvas.getContext('2d'), layer.getContext('2d')];
  if (!context || !drawings) throw new Error('Could not create export canvas context');
  const [sx, sy] = [width / (payload.renderWidth || width), height / (payload.renderHeight || height)];
  const paint = (image: CanvasImageSource, time: number) => {
    context.drawImage(image, 0, 0, width, height);
    const shown = payload.annotations.filter((record) => isVisibleAt(record, time));
    if (shown.length === 0) return;
    // Draws the annotations on a separate layer, as in the editor. If they were drawn on the video itself, the colours
    // of highlights would look different.
    drawings.clearRect(0, 0, width, height);
    const shapes = shown.flatMap((record) => annotationShapes(record, sx, sy));
    const frame = unscaledFrame(canvas, shapes);
    for (const shape of shapes) drawAnnotation(drawings, shape, frame, (sx + sy) / 2);
    context.drawImage(layer, 0, 0);
  };
  return { canvas, paint };
}

/**
 * Draws the annotations on the kept parts of a video, and encodes the result. Frames are encoded one by one, because a
 * `MediaRecorder` would drop most of them on a busy machine.
 */
export async function exportEditedVideo(address: string, payload: VideoSavePayload, original: Blob): Promise<Blob> {
  const fps = payload.fpsHint > 0 ? payload.fpsHint : FRAMES_PER_SECOND;
  const player = document.createElement('video');
  let openEncoder: FrameEncoder | null = null;
  try {
    await openPlayer(player, address);
    const { canvas, paint } = createPainter(player, payload);
    const { width, height } = canvas;
    const encoder = await FrameEncoder.open(canvas, exportBitrate(width, height, fps), fps);
    openEncoder = encoder;
    const length = Number.isFinite(player.duration) ? player.duration : 0;
    const segments: ClipSegment[] = payload.segments.length > 0 ? payload.segments : [{ start: 0, end: length }];
    const details = { segments: segments.length, annotations: payload.annotations.length };
    editorLog.info(TAG, 'exporting', { ...details, size: `${width}x${height}` });

    const recorded = await readRecordedFrames(original, player);
    let soundFailure: Error | null = null;
    const sound = encodeSound(original, segments).catch((error: Error) => {
      soundFailure = error;
      return null;
    });
    /**
     * Throws if the audio could not be read, so that the video isn't saved without it. The error is ignored if the
     * video has no audio.
     */
    const checkSound = () => {
      if (soundFailure && (recorded || (player as CountingPlayer).webkitAudioDecodedByteCount > 0)) throw soundFailure;
    };
    // An annotation is still visible at its end time, so the image changes just after that time.
    const changes = payload.annotations.flatMap(({ startTime, endTime }) => [startTime, endTime + JUST_AFTER]);
    let written = 0;
    for (const segment of segments) {
      const add = (image: CanvasImageSource, time: number) => {
        checkSound();
        paint(image, time);
        encoder.add(1000 * (written + time - segment.start));
      };
      if (recorded) {
        const onFrame = async (frame: VideoFrame, time: number) => {
          await encoder.room();
          add(frame, time);
        };
        await forEachFrame({ original, frames: recorded, segment, fps, changes, onFrame });
      } else {
        await showMoment(player, segment.start);
        add(player, segment.start);
        const onFrame = (time: number) => add(player, time);
        await playSegment({ player, segment, fps, isBusy: () => encoder.isBusy, onFrame });
      }
      written += segment.end - segment.start;
    }
    const [videoTrack, soundTrack] = [await encoder.finish(), await sound];
    checkSound();
    const video = writeWebm(videoTrack, soundTrack, 1000 * keptDuration(segments));
    editorLog.info(TAG, 'export complete', { sizeBytes: video.size });
    return video;
  } finally {
    openEncoder?.close();
    player.pause();
    // The page would otherwise keep the file open.
    player.removeAttribute('src');
    player.load();
  }
}
