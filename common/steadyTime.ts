let last = { time: 0, at: 0 };

/** The time of day, except that it never goes back: what is said later stands later, also when the clock is set meanwhile. */
export function steadyTime(): number {
  const at = performance.now();
  const time = Math.max(Date.now(), last.time + at - last.at);
  last = { time, at };
  return Math.floor(time);
}
