/**
 * Turns the events of a media element into promises that fail after a time limit, and seeks a
 * player with them. Both outcomes clear the timer and the listener.
 */
const LIMIT_MS = 15_000;

/** Listen first, then do what causes the event. */
export function waitForMediaEvent(player: HTMLMediaElement, event: string, limit = LIMIT_MS): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      player.removeEventListener(event, onEvent);
    };
    const onEvent = () => {
      stop();
      resolve();
    };
    const timer = setTimeout(() => {
      stop();
      reject(new Error(`Timed out waiting for video "${event}"`));
    }, limit);
    player.addEventListener(event, onEvent);
  });
}

/**
 * In seconds. A player already this close isn't moved, and no event is awaited.
 */
const SAME_TIME = 0.01;

/** Resolves once the player shows that moment. */
export async function seekMedia(player: HTMLMediaElement, time: number): Promise<void> {
  if (Math.abs(player.currentTime - time) < SAME_TIME) return;
  const arrived = waitForMediaEvent(player, 'seeked');
  player.currentTime = time;
  await arrived;
}
