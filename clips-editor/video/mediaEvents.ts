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
