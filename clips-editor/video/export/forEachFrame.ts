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
  /** Called with each frame for the new video, and its time in the original video. */
  onFrame: (frame: VideoFrame, time: number) => Promise<void>;
}

/**
 * Seconds after which an unchanged frame is repeated. Otherwise, users couldn't seek within a part in which the
 * recorded screen doesn't change.
 */
const LONGEST_STILL = 1;

/**
 * Returns the times at which an unchanged frame must be added to the new video: at `from`, whenever an annotation
 * appears or disappears, and at least every `LONGEST_STILL` seconds.
 */
export function repeatedFrameTimes(from: number, until: number, changes: readonly number[]): number[] {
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

/** Calls `onFrame` for each frame of a segment. A frame that stays visible for long is repeated. */
export async function forEachFrame(taking: FrameTaking): Promise<void> {
  const { original, frames, segment, fps, changes, onFrame } = taking;
  const step = 1 / fps;
  let shown: VideoFrame | null = null;
  let taken = Number.NEGATIVE_INFINITY;
  /** Adds the current frame to the new video. `end` is the time until which the frame is visible. */
  const takeShown = async (end: number) => {
    const until = Math.min(end, segment.end);
    const from = Math.max(segment.start, (shown?.timestamp ?? 0) / 1e6);
    // Skips short frames when the original video has a higher frame rate than the new one.
    const isPassing = from - taken < 0.9 * step && until - from < step;
    if (!shown || from >= until || isPassing) return;
    for (const time of repeatedFrameTimes(from, until, changes)) {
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
