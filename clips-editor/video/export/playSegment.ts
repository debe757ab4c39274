import { clamp } from '../../../common/clamp';
import type { ClipSegment } from '../segments/clipSegments';

const STALL_MS = 15_000;
const SAME_TIME = 0.001;
const SLOWEST = 0.1;
/** Maximum number of frames by which the player's `currentTime` can be ahead of the displayed frame. */
const LONGEST_LAG = 4;

interface SegmentPlay {
  player: HTMLVideoElement;
  segment: ClipSegment;
  fps: number;
  /** True while too many frames are waiting to be encoded. */
  isBusy: () => boolean;
  /**
   * Called for each frame of the new video, with its time in the original video. The segment's first frame is left out,
   * because the caller adds it.
   */
  onFrame: (time: number) => void;
}

const nextFrame = () => new Promise<void>((resolve) => requestAnimationFrame(() => resolve()));

async function play(player: HTMLVideoElement): Promise<void> {
  try {
    await player.play();
  } catch (error) {
    throw error instanceof Error ? error : new Error('Could not play the source clip');
  }
}

/** Watches which frame the player displays, because `currentTime` can be ahead of the displayed frame. */
function watchFrames(player: HTMLVideoElement): { last: () => number; stop: () => void } {
  let last = Number.NEGATIVE_INFINITY;
  let handle = 0;
  const watch = () => {
    handle = player.requestVideoFrameCallback((_, { mediaTime }) => {
      last = mediaTime;
      watch();
    });
  };
  watch();
  return { last: () => last, stop: () => player.cancelVideoFrameCallback(handle) };
}

/**
 * Plays a segment, so that its frames can be copied from the player. Used only if the frames can't be read from the
 * file, because a player in a hidden window drops frames. On a slow machine, playback slows down or pauses, so that
 * each frame can be copied.
 */
export async function playSegment({ player, segment, fps, isBusy, onFrame }: SegmentPlay): Promise<void> {
  const step = 1 / fps;
  let taken = segment.start;
  let reached = player.currentTime;
  let progressed = performance.now();
  let lastTurn = progressed;
  /** Average number of milliseconds between two checks for a new frame. Higher on a busy machine. */
  let turn = 500 * step;
  player.playbackRate = 1;
  const frames = watchFrames(player);
  await play(player);
  while (player.currentTime < segment.end - SAME_TIME && !player.ended) {
    await nextFrame();
    const now = performance.now();
    if (isBusy()) {
      player.pause();
      [progressed, lastTurn] = [now, now];
      continue;
    }
    // Each check copies at most one frame. A busy machine checks less often, so playback must be slower.
    turn += 0.1 * (now - lastTurn - turn);
    lastTurn = now;
    player.playbackRate = clamp((600 * step) / turn, SLOWEST, 1);
    if (player.paused && !player.ended) await play(player);
    if (player.currentTime !== reached) [reached, progressed] = [player.currentTime, now];
    else if (now - progressed > STALL_MS) {
      throw new Error('The source clip stopped playing part-way through the export');
    }
    // While nothing changes on a recorded screen, the player gets no new frames. But annotations can still appear or
    // disappear, so the same frame must be drawn again.
    const time = Math.max(frames.last(), reached - LONGEST_LAG * step);
    // Also accepts frames that arrive early by up to a tenth of their duration, because the frame rates of the screen
    // and the video can differ slightly.
    if (time - taken < 0.9 * step || time >= segment.end) continue;
    onFrame(time);
    taken = time;
  }
  frames.stop();
  player.pause();
}
