const FIRST_MS = 2000;
const MOST_DOUBLINGS = 7;

/** How long to wait before the next pass over what waits to be sent. */
export const outboxBackoffMs = (failedPasses: number): number =>
  failedPasses <= 0 ? 0 : FIRST_MS * 2 ** Math.min(failedPasses - 1, MOST_DOUBLINGS);
