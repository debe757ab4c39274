import type { ClipSegment } from '../segments/clipSegments';

const STALL_MS = 15_000;
const SAME_TIME = 0.001;
const SLOWEST = 0.1;
/** The time of the player can be ahead of the displayed frame by up to this many frames. */
const LONGEST_LAG = 4;

interface SegmentPlay {
  player: HTMLVideoElement;
  segment: ClipSegment;
  fps: number;
  /** True while too many frames are waiting to be encoded. */
  isBusy: () => boolean;
  /** Called once for each frame of the new video, with its time in the original video. */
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

/** Watches which frame the player displays, because `currentTime` is ahead of it. */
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
 * Plays a segment so that its frames can be drawn from the player. In a hidden window, the player drops frames. So this
 * is used only for videos whose frames can't be read from the file. On a slow machine, playback is slowed down or
 * paused, so that no frame is lost.
 */
export async function playSegment({ player, segment, fps, isBusy, onFrame }: SegmentPlay): Promise<void> {
  const step = 1 / fps;
  let taken = segment.start;
  let reached = player.currentTime;
  let progressed = performance.now();
  let lastTurn = progressed;
  /** Average time between two checks of the player, in milliseconds. It depends on how busy the machine is. */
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
    // Adjusts the playback speed, so that the player shows at most one new frame between two checks.
    turn += 0.1 * (now - lastTurn - turn);
    lastTurn = now;
    player.playbackRate = Math.min(1, Math.max(SLOWEST, (600 * step) / turn));
    if (player.paused && !player.ended) await play(player);
    if (player.currentTime !== reached) [reached, progressed] = [player.currentTime, now];
    else if (now - progressed > STALL_MS) {
      throw new Error('The source clip stopped playing part-way through the export');
    }
    // While nothing changes on a recorded screen, the player gets no new frames. But annotations can still appear or
    // disappear, so the same frame must be drawn again.
    const time = Math.max(frames.last(), reached - LONGEST_LAG * step);
    // A frame may come up to a tenth of its duration too early, because the frame rates of the screen and the video can
    // differ slightly.
    if (time - taken < 0.9 * step || time >= segment.end) continue;
    onFrame(time);
    taken = time;
  }
  frames.stop();
  player.pause();
}
