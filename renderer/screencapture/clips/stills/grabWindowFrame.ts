/*
 * Turns one frame of a window's video stream into a PNG data URL with its size. `grabWindowFrame`
 * opens the stream, gets a playing video from `playStream`, waits for a display frame and lets
 * `drawFrame` copy the picture to a canvas. The nested `finally` blocks then detach the video and
 * stop the tracks, whether or not the drawing succeeded.
 */
import type { CapturedImage } from '../../../../common/captureRecords';
import type { Size } from '../../captureSizes';
import { windowCaptureConstraints } from '../../context/captureSources';
import { type MediaRuntime, mediaRuntime } from '../../engine/mediaRuntime';
import { playStream } from '../../scroll/playStream';

const FIRST_FRAME_MS = 4000;
const LONGEST_FRAME_MS = 100;

/** Resolves when the page is painted, or after a short time, because hidden windows aren't painted. */
const nextDisplayFrame = () =>
  new Promise((resolve) => {
    // Whichever callback comes first settles the promise, and the later one has no effect.
    requestAnimationFrame(resolve);
    setTimeout(resolve, LONGEST_FRAME_MS);
  });

function drawFrame(video: HTMLVideoElement): CapturedImage {
  const { videoWidth: width, videoHeight: height } = video;
  // A canvas without width or height would yield an empty data URL instead of an error.
  if (!width || !height) throw new Error('The selected window reported no frame size');
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Could not allocate a canvas for the window capture');
  context.drawImage(video, 0, 0);
  return {
    dataUrl: canvas.toDataURL('image/png'),
    width,
    height,
    capturedAt: new Date().toISOString(),
    scaleFactor: window.devicePixelRatio || 1,
  };
}

/** Takes a screenshot from a window's own video stream, which shows the whole window even if others cover it. */
export async function grabWindowFrame(
  sourceId: string,
  maxSize?: Size,
  media: MediaRuntime = mediaRuntime,
): Promise<CapturedImage> {
  const stream = await media.openStream(windowCaptureConstraints(sourceId, maxSize));
  const texts = {
    late: 'Timed out waiting for the selected window to produce a frame',
    failed: 'Could not read frames from the selected window',
  };
  try {
    const video = await playStream(stream, FIRST_FRAME_MS, texts);
    try {
      await nextDisplayFrame();
      return drawFrame(video);
    } finally {
      video.srcObject = null;
    }
  } finally {
    // Also runs when no frame arrives in time, so that the window isn't captured any longer.
    for (const track of stream.getTracks()) track.stop();
  }
}
