import type { Area } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { evenCaptureRect, hasArea, positiveNumberOr, type Size } from '../captureSizes';
import type { CropRequest } from './cropWorker';
import { framesOf } from './framesOf';
import { outputDimensions } from './outputDimensions';
import type { RecordingOptions } from './RecordingOptions';

type ScreenOptions = Pick<RecordingOptions, 'cropRect' | 'screenScaleFactor' | 'screenCaptureSize'>;

/** The part of the captured frames that is recorded, in pixels. */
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

/** The page runtime's own way to make a track of frames, which its types don't know. */
declare const MediaStreamTrackGenerator: new (init: {
  kind: 'video';
}) => MediaStreamTrack & { writable: WritableStream<VideoFrame> };

/** The frames go through a worker: the film must not stumble when the page is busy. */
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
 * The part of a screen that is recorded, at the size in which it is. The frames never touch a canvas: that costs most of a
 * core, and stands still in a window that isn't drawn. Nothing when the screen can be recorded as it comes.
 */
export async function composeScreen(
  screen: MediaStreamTrack,
  { cropRect, outputSize, ...options }: ScreenOptions & Pick<RecordingOptions, 'outputSize'>,
): Promise<ComposedScreen | null> {
  const { width = 0, height = 0 } = screen.getSettings();
  const source = sourceRectangle({ width, height }, { cropRect, ...options });
  const size = outputDimensions(source, outputSize);
  if (size.width === width && size.height === height) return null;
  // The runtime scales the whole screen, so a part of it is cut out of the scaled one.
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
  // A frame can only be cut at whole colour samples, which are two pixels wide.
  const part = { x: evenBelow(x), y: evenBelow(y), ...size };
  return { track: cropTrack(screen, part), size };
}
