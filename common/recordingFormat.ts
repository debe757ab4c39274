import { clamp } from './clamp';

/** In order of preference. The first type that the page can record is used. */
export const recordingMimeTypes = [
  'video/webm; codecs=vp9,opus',
  'video/webm; codecs=vp9',
  'video/mp4;codecs=avc1.640028,mp4a.40.2',
  'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
  'video/mp4',
  'video/webm; codecs=vp8',
  'video/webm',
] as const;

/** For recordings and for videos that the editor exports. */
export const FRAMES_PER_SECOND = 30;

const LEAST_BITS = 2_500_000;
const MOST_BITS = 40_000_000;
const BITS_OF_A_PIXEL = 0.12;

/** Returns the bits per second at which text on a recorded screen stays readable. */
export function videoBitrate(width: number, height: number, fps: number): number {
  return Math.round(clamp(BITS_OF_A_PIXEL * width * height * fps, LEAST_BITS, MOST_BITS));
}
