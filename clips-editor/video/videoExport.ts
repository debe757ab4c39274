import { recordingMimeTypes, videoBitrate } from '../../common/recordingFormat';
import { drawAnnotation, plainFrame } from '../draw/drawAnnotation';
import { editorLog } from '../editorLog';
import { annotationShapes, isVisibleAt, type VideoAnnotation } from './annotations/videoAnnotations';
import { openClipSound } from './clipSound';
import { seekMedia, waitForMediaEvent } from './mediaEvents';
import { openExportRecorder } from './openExportRecorder';
import type { ClipSegment } from './segments/clipSegments';
import { FRAMES_PER_SECOND, type VideoSavePayload } from './videoSavePayload';

export const EXPORT_TAG = '[screencapture/videoExport]';
const FALLBACK_SIZE = { width: 1280, height: 720 };
const SLACK_MS = 15_000;
const FRAME_LIMIT_MS = 2000;
const SAME_TIME = 0.001;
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

const nextFrame = () => new Promise<void>((resolve) => requestAnimationFrame(() => resolve()));

function mimeTypeToRecord(): string {
  const isSupported = (type: string) => typeof MediaRecorder !== 'undefined' && MediaRecorder.isTypeSupported(type);
  return recordingMimeTypes.find(isSupported) ?? 'video/webm';
}

async function openPlayer(player: HTMLVideoElement, address: string): Promise<void> {
  player.playsInline = true;
  player.muted = false;
  player.volume = 1;
  player.preload = 'auto';
  const ready = waitForMediaEvent(player, 'loadedmetadata');
  player.src = address;
  await ready;
  if (Number.isFinite(player.duration) && player.duration > 0) return;
  await seekMedia(player, BEYOND_THE_END).catch(() => {});
  await seekMedia(player, 0).catch(() => {});
}

/** Resolves when the player shows what it was sent to; a paused one may show it already. */
async function waitForPicture(player: HTMLVideoElement): Promise<void> {
  const shown = new Promise<void>((resolve) => {
    if ('requestVideoFrameCallback' in player) player.requestVideoFrameCallback(() => resolve());
    else nextFrame().then(nextFrame).then(resolve);
  });
  const limit = new Promise<void>((resolve) => setTimeout(resolve, FRAME_LIMIT_MS));
  await Promise.race([shown, limit]);
}

async function play(player: HTMLVideoElement): Promise<void> {
  try {
    await player.play();
  } catch (error) {
    throw error instanceof Error ? error : new Error('Could not play the source clip');
  }
}

/** Plays what an edit keeps, draws over it, and records both as a new clip. It takes as long as the clip does. */
export async function exportEditedVideo(address: string, payload: VideoSavePayload): Promise<Blob> {
  const fps = payload.fpsHint > 0 ? payload.fpsHint : FRAMES_PER_SECOND;
  const player = document.createElement('video');
  const cleanups: (() => void)[] = [
    () => {
      player.pause();
      // Otherwise the page keeps the file.
      player.removeAttribute('src');
      player.load();
    },
  ];
  try {
    await openPlayer(player, address);
    const canvas = document.createElement('canvas');
    canvas.width = player.videoWidth || Math.round(payload.renderWidth) || FALLBACK_SIZE.width;
    canvas.height = player.videoHeight || Math.round(payload.renderHeight) || FALLBACK_SIZE.height;
    const { width, height } = canvas;
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Could not create export canvas context');
    const sx = width / (payload.renderWidth || width);
    const sy = height / (payload.renderHeight || height);

    const stream = canvas.captureStream(0);
    const [track] = stream.getVideoTracks() as CanvasCaptureMediaStreamTrack[];
    try {
      if (track) track.contentHint = 'detail';
    } catch {
      // Only a hint.
    }
    const sound = await openClipSound(player);
    cleanups.push(sound.close);
    for (const audio of sound.tracks) stream.addTrack(audio);

    const mimeType = mimeTypeToRecord();
    const recording = openExportRecorder(stream, mimeType, exportBitrate(width, height, fps));
    cleanups.push(recording.release);
    const { recorder } = recording;

    const length = Number.isFinite(player.duration) ? player.duration : 0;
    const segments: ClipSegment[] = payload.segments.length > 0 ? payload.segments : [{ start: 0, end: length }];
    const paint = () => {
      context.drawImage(player, 0, 0, width, height);
      const { currentTime } = player;
      for (const record of payload.annotations) {
        if (isVisibleAt(record, currentTime)) drawExportAnnotation(context, record, sx, sy);
      }
    };
    const seekAndPaint = async (time: number) => {
      const shown = Math.abs(player.currentTime - time) < 0.01 ? null : waitForPicture(player);
      await seekMedia(player, time);
      await shown;
      paint();
    };

    let isPlaying = false;
    let lastPushed = 0;
    let frame = 0;
    const pump = (now: number) => {
      frame = requestAnimationFrame(pump);
      if (!isPlaying) return;
      // Half a millisecond: the screen's frames don't come at whole ones.
      if (now - lastPushed < 1000 / fps - 0.5) return;
      paint();
      track?.requestFrame();
      lastPushed = now;
    };
    cleanups.push(() => cancelAnimationFrame(frame));

    const playSegment = async ({ start, end }: ClipSegment) => {
      const deadline = performance.now() + 1000 * (end - start) + SLACK_MS;
      await play(player);
      while (player.currentTime < end - SAME_TIME && !player.ended) {
        recording.check();
        if (performance.now() > deadline) {
          throw new Error('The source clip stopped playing part-way through the export');
        }
        await nextFrame();
      }
      recording.check();
    };

    const details = { segments: segments.length, annotations: payload.annotations.length };
    editorLog.info(EXPORT_TAG, 'exporting', { ...details, size: `${width}x${height}`, mimeType });
    for (const [place, segment] of segments.entries()) {
      if (place > 0 && recorder.state === 'recording') recorder.pause();
      await seekAndPaint(segment.start);
      if (place === 0) {
        recording.start();
        frame = requestAnimationFrame(pump);
      } else if (recorder.state === 'paused') recorder.resume();
      isPlaying = true;
      await playSegment(segment);
      isPlaying = false;
      player.pause();
    }
    const video = await recording.finish();
    editorLog.info(EXPORT_TAG, 'export complete', { sizeBytes: video.size });
    return video;
  } finally {
    for (const clean of cleanups.reverse()) clean();
  }
}
