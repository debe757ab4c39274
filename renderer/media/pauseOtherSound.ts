let latest: HTMLMediaElement | null = null;

/**
 * Pauses the previous sound or video. Call this when the user plays another one. Otherwise, two voices would speak at
 * the same time.
 */
export function pauseOtherSound(started: HTMLMediaElement): void {
  if (latest && latest !== started && !latest.paused) latest.pause();
  latest = started;
}
