import { clamp } from '../../../common/clamp';
import { FRAMES_PER_SECOND } from '../../../common/recordingFormat';
import { waitForMediaEvent } from '../../../renderer/foundation/utils/waitForMediaEvent';

export interface LaneSize {
  width: number;
  height: number;
}

const THUMBNAIL_HEIGHT = 120;
const JPEG_QUALITY = 0.6;
const USUAL_ASPECT = 16 / 9;
const LEAST = 8;
const MOST = 60;
/** Number of thumbnails until the width of the timeline is known. */
const USUAL_COUNT = 20;

/** Returns how many thumbnails fill the timeline, from `LEAST` to `MOST`, but at most one per frame. */
export function thumbnailCount(lane: LaneSize, aspect: number, frameBudget: number): number {
  const tileWidth = lane.height > 0 && aspect > 0 ? lane.height * aspect : 0;
  const wanted = tileWidth > 0 && lane.width > 0 ? Math.ceil(lane.width / tileWidth) : USUAL_COUNT;
  return Math.max(1, Math.min(clamp(wanted, LEAST, MOST), frameBudget));
}

/** Returns thumbnails from `start` to `end`. If `signal` aborts, the result is incomplete and must be ignored. */
export async function extractThumbnails(
  address: string,
  start: number,
  end: number,
  lane: LaneSize,
  signal?: AbortSignal,
): Promise<string[]> {
  const span = end - start;
  if (span <= 0) return [];
  const player = document.createElement('video');
  player.muted = true;
  player.playsInline = true;
  player.preload = 'metadata';
  try {
    const ready = waitForMediaEvent(player, 'loadedmetadata');
    player.src = address;
    player.load();
    await ready;
    const { videoWidth, videoHeight } = player;
    const aspect = videoWidth > 0 && videoHeight > 0 ? videoWidth / videoHeight : USUAL_ASPECT;
    const canvas = document.createElement('canvas');
    canvas.height = THUMBNAIL_HEIGHT;
    canvas.width = Math.max(2, Math.round(THUMBNAIL_HEIGHT * aspect));
    const context = canvas.getContext('2d');
    if (!context) return [];

    const count = thumbnailCount(lane, aspect, Math.max(1, Math.floor(span * FRAMES_PER_SECOND)));
    const thumbnails: string[] = [];
    for (let index = 0; index < count && !signal?.aborted; index++) {
      const arrived = waitForMediaEvent(player, 'seeked');
      player.currentTime = count === 1 ? start : start + (index / (count - 1)) * span;
      await arrived;
      context.drawImage(player, 0, 0, canvas.width, canvas.height);
      thumbnails.push(canvas.toDataURL('image/jpeg', JPEG_QUALITY));
    }
    return thumbnails;
  } finally {
    // Releases the video decoder, which the page would otherwise keep.
    player.removeAttribute('src');
    player.load();
  }
}
