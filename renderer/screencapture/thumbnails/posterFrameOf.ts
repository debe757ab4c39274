import { waitForMediaEvent } from '../../foundation/utils/waitForMediaEvent';
import { hasArea, positiveNumberOr, type Size } from '../captureSizes';

const WIDEST = 420;
const QUALITY = 0.8;
const DURATION_MS = 2000;
const EVENT_MS = 10_000;
const ENOUGH = 0.001;

export function posterSize({ width, height }: Size): Size {
  if (width <= WIDEST) return { width: Math.round(width), height: Math.round(height) };
  return { width: WIDEST, height: Math.max(1, Math.round((height / width) * WIDEST)) };
}

/**
 * Returns the length of a video in seconds, or 0 if it can't be determined. If the file doesn't contain the length, the
 * player finds it by seeking to the end.
 */
async function findDuration(video: HTMLVideoElement): Promise<number> {
  const known = () => positiveNumberOr(video.duration, 0);
  if (known()) return known();
  const startedAt = video.currentTime;
  const events = ['durationchange', 'timeupdate'];
  let check = () => {};
  const duration = await new Promise<number>((resolve) => {
    const timer = setTimeout(() => resolve(0), DURATION_MS);
    check = () => {
      if (!known()) return;
      clearTimeout(timer);
      resolve(known());
    };
    for (const name of events) video.addEventListener(name, check);
    try {
      video.currentTime = Number.MAX_SAFE_INTEGER;
    } catch {
      resolve(0);
    }
  });
  for (const name of events) video.removeEventListener(name, check);
  video.currentTime = startedAt;
  return duration;
}

async function seek(video: HTMLVideoElement, time: number): Promise<void> {
  video.currentTime = time;
  // The `seeked` event may belong to an earlier seek. The loop therefore continues until the last seek has ended.
  do await waitForMediaEvent(video, 'seeked', EVENT_MS);
  while (video.seeking);
}

const frameTimeOf = (duration: number) => (duration > 0 ? Math.min(duration * 0.1, 1) : 0.1);

async function drawFrame(video: HTMLVideoElement): Promise<string | null> {
  await waitForMediaEvent(video, 'loadeddata', EVENT_MS);
  const time = frameTimeOf(await findDuration(video));
  if (Math.abs(time - video.currentTime) > ENOUGH) await seek(video, time);
  const own = { width: video.videoWidth, height: video.videoHeight };
  if (!hasArea(own)) return null;
  const size = posterSize(own);
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.drawImage(video, 0, 0, size.width, size.height);
  return canvas.toDataURL('image/jpeg', QUALITY);
}

/** Returns a thumbnail of a video. Null when the video has no frames. */
export async function posterFrameOf(file: Blob): Promise<string | null> {
  const address = URL.createObjectURL(file);
  const video = Object.assign(document.createElement('video'), {
    muted: true,
    playsInline: true,
    preload: 'auto',
    src: address,
  });
  try {
    return await drawFrame(video);
  } finally {
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(address);
  }
}
