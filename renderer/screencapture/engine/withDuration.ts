import { lengthOfVideo } from './lengthOfVideo';

const INFO = [0x15, 0x49, 0xa9, 0x66];
const DURATION = [0x44, 0x89, 0x88];
const HEAD_BYTES = 256;
/** WebM can write a size as a single byte only up to this value. */
const LARGEST_SIZE = 126;

function findInfo(head: Uint8Array): number {
  return head.findIndex((_byte, at) => INFO.every((expected, place) => head[at + place] === expected));
}

const readHead = (video: Blob) => video.slice(0, HEAD_BYTES).arrayBuffer();

/**
 * Adds the length to a WebM recording. The recorder leaves it out, and players can't seek without it. Other videos are
 * returned unchanged.
 */
export async function withDuration(video: Blob, recordedMs: number): Promise<Blob> {
  if (!video.type.startsWith('video/webm')) return video;
  // Uses the greater of two lengths. `recordedMs` is too short if frames were recorded during a pause. The length in
  // the file is too short if the screen didn't change at the end.
  const durationMs = Math.max(recordedMs, await lengthOfVideo(video).catch(() => 0));
  if (durationMs === 0) return video;
  // If reading fails, the video is returned without a length.
  const head = new Uint8Array(await readHead(video).catch(() => new ArrayBuffer(0)));
  const at = findInfo(head);
  const sizeAt = at + INFO.length;
  const size = (head[sizeAt] ?? 0) - 0x80;
  const added = DURATION.length + 8;
  const end = sizeAt + 1 + size;
  if (at < 0 || size < 0 || size + added > LARGEST_SIZE || end > head.length) return video;
  const duration = new DataView(new ArrayBuffer(8));
  duration.setFloat64(0, durationMs);
  const parts = [
    head.slice(0, sizeAt),
    new Uint8Array([0x80 + size + added]),
    head.slice(sizeAt + 1, end),
    new Uint8Array(DURATION),
    duration.buffer,
    video.slice(end),
  ];
  return new Blob(parts, { type: video.type });
}
