import type { ClipSegment } from '../segments/clipSegments';

const STALL_MS = 15_000;
const SAME_TIME = 0.001;
const SLOWEST = 0.1;
/** How many pictures the player's clock can be ahead of what it shows. */
const LONGEST_LAG = 4;

interface SegmentPlay {
  player: HTMLVideoElement;
  segment: ClipSegment;
  fps: number;
  /** Whether pictures wait to be encoded. */
  isBusy: () => boolean;
  /** Once for each picture of the new clip, with the time in the source that it shows. */
  onPicture: (time: number) => void;
}

const nextFrame = () => new Promise<void>((resolve) => requestAnimationFrame(() => resolve()));

async function play(player: HTMLVideoElement): Promise<void> {
  try {
    await player.play();
  } catch (error) {
    throw error instanceof Error ? error : new Error('Could not play the source clip');
  }
}

/** Tells which moment of the film its picture is of: the player's clock is ahead of it. */
function watchPictures(player: HTMLVideoElement): { last: () => number; stop: () => void } {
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
 * For films whose pictures only the player can find: it loses some where nobody sees the window.
 *
 * Plays a part of a clip, only as fast as its pictures can be taken: on a slow machine the film is slowed down, or waits,
 * where it would else lose pictures.
 */
export async function playSegment({ player, segment, fps, isBusy, onPicture }: SegmentPlay): Promise<void> {
  const step = 1 / fps;
  let taken = segment.start;
  let reached = player.currentTime;
  let progressed = performance.now();
  let lastTurn = progressed;
  /** How long a turn takes on this machine, in milliseconds. */
  let turn = 500 * step;
  player.playbackRate = 1;
  const pictures = watchPictures(player);
  await play(player);
  while (player.currentTime < segment.end - SAME_TIME && !player.ended) {
    await nextFrame();
    const now = performance.now();
    if (isBusy()) {
      player.pause();
      [progressed, lastTurn] = [now, now];
      continue;
    }
    // Of the film, less than one picture passes in each turn.
    turn += 0.1 * (now - lastTurn - turn);
    lastTurn = now;
    player.playbackRate = Math.min(1, Math.max(SLOWEST, (600 * step) / turn));
    if (player.paused && !player.ended) await play(player);
    if (player.currentTime !== reached) [reached, progressed] = [player.currentTime, now];
    else if (now - progressed > STALL_MS) {
      throw new Error('The source clip stopped playing part-way through the export');
    }
    // A film of a screen has no new picture while nothing changes there, but what is drawn over it may come and go.
    const time = Math.max(pictures.last(), reached - LONGEST_LAG * step);
    // Screens and films don't keep exactly the same step.
    if (time - taken < 0.9 * step || time >= segment.end) continue;
    onPicture(time);
    taken = time;
  }
  pictures.stop();
  player.pause();
}
