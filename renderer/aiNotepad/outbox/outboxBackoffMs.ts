const FIRST_MS = 2000;
const MOST_DOUBLINGS = 7;

/** Milliseconds until the next attempt to send waiting changes. */
export const outboxBackoffMs = (failedPasses: number): number =>
  failedPasses <= 0 ? 0 : FIRST_MS * 2 ** Math.min(failedPasses - 1, MOST_DOUBLINGS);
