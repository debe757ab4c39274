let last = { time: 0, at: 0 };

/**
 * Returns the current time, which never goes back. Otherwise, setting the clock back would mix up the order of
 * transcript lines.
 */
export function monotonicTime(): number {
  const at = performance.now();
  const time = Math.max(Date.now(), last.time + at - last.at);
  last = { time, at };
  return Math.floor(time);
}
