import { editorLog } from '../editorLog';

const LIMIT_MS = 2000;

const lengthOf = ({ duration }: HTMLVideoElement) => (Number.isFinite(duration) && duration > 0 ? duration : 0);

/**
 * Returns the length of a video in seconds, or 0 if it can't be found. Videos recorded by a browser don't contain their
 * length, so the player must seek to the end to find it.
 */
export async function probeDuration(player: HTMLVideoElement): Promise<number> {
  const playhead = player.currentTime;
  const rawDuration = player.duration;
  const duration = await new Promise<number>((resolve) => {
    const events = ['durationchange', 'timeupdate'];
    const finish = (found: number) => {
      clearTimeout(timer);
      for (const event of events) player.removeEventListener(event, look);
      resolve(found);
    };
    const look = () => {
      const found = lengthOf(player);
      if (found > 0) finish(found);
    };
    const timer = setTimeout(() => finish(0), LIMIT_MS);
    for (const event of events) player.addEventListener(event, look);
    try {
      player.currentTime = Number.MAX_SAFE_INTEGER;
    } catch {
      finish(0);
    }
  });
  player.currentTime = playhead;
  const { readyState, seekable } = player;
  const outcome = {
    duration,
    resolvedViaSeek: duration > 0,
    rawDuration,
    readyState,
    seekable: seekable.length > 0 ? seekable.end(0) : null,
  };
  editorLog.info('[VideoEditor]', 'duration probe', outcome);
  return duration;
}
