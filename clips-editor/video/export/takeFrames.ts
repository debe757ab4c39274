import type { ClipSegment } from '../segments/clipSegments';
import { decodeFrames } from './decodeFrames';
import type { RecordedFrames } from './readRecordedFrames';

interface FrameTaking {
  original: Blob;
  frames: RecordedFrames;
  segment: ClipSegment;
  fps: number;
  /** Times at which an annotation appears or disappears, in seconds of the original video. */
  changes: readonly number[];
  /** Called with a frame, and the time in the original video for which it is drawn. */
  onFrame: (frame: VideoFrame, time: number) => Promise<void>;
}

/**
 * Seconds after which an unchanged frame is repeated. A recorded screen can stay unchanged for minutes, and users must
 * be able to seek to any moment of this time.
 */
const LONGEST_STILL = 1;

/**
 * Returns the times at which the new video needs a frame while the original video shows an unchanged one: at `from`,
 * whenever an annotation appears or disappears, and at the latest after `LONGEST_STILL` seconds.
 */
export function momentsBetween(from: number, until: number, changes: readonly number[]): number[] {
  const moments = [from];
  for (const change of [...changes.filter((time) => time > from && time < until).toSorted((a, b) => a - b), until]) {
    let last = moments.at(-1) ?? from;
    while (change - last > LONGEST_STILL) {
      last += LONGEST_STILL;
      moments.push(last);
    }
    if (change < until) moments.push(change);
  }
  return moments;
}

/** Calls `onFrame` for each frame that is visible in a segment. Still frames are repeated. */
export async function takeFrames(taking: FrameTaking): Promise<void> {
  const { original, frames, segment, fps, changes, onFrame } = taking;
  const step = 1 / fps;
  let shown: VideoFrame | null = null;
  let taken = Number.NEGATIVE_INFINITY;
  /** Adds the current frame, which is visible until the next one. */
  const takeShown = async (end: number) => {
    const until = Math.min(end, segment.end);
    const from = Math.max(segment.start, (shown?.timestamp ?? 0) / 1e6);
    // Skips frames if the original has a higher frame rate than the new video. A frame that stays visible for at least
    // one frame of the new video is never skipped.
    const isPassing = from - taken < 0.9 * step && until - from < step;
    if (!shown || from >= until || isPassing) return;
    for (const time of momentsBetween(from, until, changes)) {
      await onFrame(shown, time);
      taken = time;
    }
  };
  try {
    for await (const frame of decodeFrames(original, frames, segment)) {
      await takeShown(frame.timestamp / 1e6);
      shown?.close();
      shown = frame;
      if (frame.timestamp / 1e6 >= segment.end) return;
    }
    await takeShown(segment.end);
  } finally {
    shown?.close();
  }
}
