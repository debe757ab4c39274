import type { Area } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { evenCaptureRect, hasArea, positiveNumberOr, type Size } from '../captureSizes';
import type { CropRequest } from './cropWorker';
import { framesOf } from './framesOf';
import { outputDimensions } from './outputDimensions';
import type { RecordingOptions } from './RecordingOptions';

type ScreenOptions = Pick<RecordingOptions, 'cropRect' | 'screenScaleFactor' | 'screenCaptureSize'>;

/** Returns the recorded area of the captured frames, in pixels. */
export function sourceRectangle(track: Partial<Size>, options: ScreenOptions): Area {
  const { cropRect, screenCaptureSize } = options;
  if (cropRect) {
    const scale = positiveNumberOr(options.screenScaleFactor, 1);
    const { x, y, width, height } = cropRect;
    return evenCaptureRect({ x: x * scale, y: y * scale, width: width * scale, height: height * scale });
  }
  const sizes = [track, screenCaptureSize].filter((size) => hasArea(size));
  const { width, height } = (sizes[0] as Size | undefined) ?? { width: 1920, height: 1080 };
  return evenCaptureRect({ x: 0, y: 0, width, height });
}

/** A class of Chromium that is missing in the TypeScript types. Creates a track from frames. */
declare const MediaStreamTrackGenerator: new (init: {
  kind: 'video';
}) => MediaStreamTrack & { writable: WritableStream<VideoFrame> };

/** Crops frames in a worker, so that the video stays smooth when the page is busy. */
function cropTrack(track: MediaStreamTrack, visibleRect: Area): MediaStreamTrack {
  const worker = new Worker(new URL('./cropWorker.ts', import.meta.url), { type: 'module', name: 'crop-recording' });
  const cropped = new MediaStreamTrackGenerator({ kind: 'video' });
  const request: CropRequest = {
    frames: framesOf(track),
    cropped: cropped.writable,
    visibleRect,
  };
  worker.postMessage(request, [request.frames, request.cropped]);
  return cropped;
}

const evenBelow = (place: number) => Math.max(0, 2 * Math.floor(place / 2));

export interface ComposedScreen {
  track: MediaStreamTrack;
  size: Size;
}

/**
 * Crops and scales a screen for a recording. Returns null when the screen can be recorded unchanged. Doesn't use a
 * canvas, because that needs most of a CPU core and stops in a hidden window.
 */
export async function composeScreen(
  screen: MediaStreamTrack,
  { cropRect, outputSize, ...options }: ScreenOptions & Pick<RecordingOptions, 'outputSize'>,
): Promise<ComposedScreen | null> {
  const { width = 0, height = 0 } = screen.getSettings();
  const source = sourceRectangle({ width, height }, { cropRect, ...options });
  const size = outputDimensions(source, outputSize);
  if (size.width === width && size.height === height) return null;
  // Chromium can only scale the whole screen, so the area is cropped afterwards.
  const scale = size.width / source.width;
  const whole = cropRect ? { width: Math.round(width * scale), height: Math.round(height * scale) } : size;
  if (whole.width !== width || whole.height !== height) {
    try {
      await screen.applyConstraints(whole);
    } catch (failure) {
      log.warn('[screencapture/composeScreen] recording in full size', failure);
      return composeScreen(screen, { cropRect, ...options });
    }
  }
  if (!cropRect) return { track: screen, size };
  const x = Math.min(source.x * scale, whole.width - size.width);
  const y = Math.min(source.y * scale, whole.height - size.height);
  // Frames can only be cropped at even coordinates, because they store colours only for every second pixel.
  const part = { x: evenBelow(x), y: evenBelow(y), ...size };
  return { track: cropTrack(screen, part), size };
}
