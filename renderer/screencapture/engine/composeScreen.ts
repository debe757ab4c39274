import type { Area } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { evenCaptureRect, hasArea, positiveNumberOr, type Size } from '../captureSizes';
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

/** The page runtime's own way to a track's frames, which its types don't know. */
declare const MediaStreamTrackProcessor: new (init: {
  track: MediaStreamTrack;
}) => { readable: ReadableStream<VideoFrame> };
declare const MediaStreamTrackGenerator: new (init: {
  kind: 'video';
}) => MediaStreamTrack & { writable: WritableStream<VideoFrame> };

/** Passes the same frames on, of which only the part within the rectangle shows: no pixel is copied. */
function cropTrack(track: MediaStreamTrack, visibleRect: Area): MediaStreamTrack {
  const cropped = new MediaStreamTrackGenerator({ kind: 'video' });
  const crop = new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, frames) {
      frames.enqueue(new VideoFrame(frame, { visibleRect }));
      frame.close();
    },
  });
  new MediaStreamTrackProcessor({ track }).readable
    .pipeThrough(crop)
    .pipeTo(cropped.writable)
    // It ends with either track.
    .catch((failure) => log.debug('[screencapture/composeScreen]', failure));
  return cropped;
}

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
  const track = cropRect ? cropTrack(screen, source) : screen;
  if (size.width !== source.width || size.height !== source.height || !cropRect) {
    await track.applyConstraints({ width: size.width, height: size.height });
  }
  return { track, size };
}
