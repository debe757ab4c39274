/** State that the connectivity checks of this page share. */
export const serverDownWatch = {
  serverDownTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The times at which the server was marked down. */
  serverDownMarks: [] as number[],
};

/** Stops the timer and resets its ID. With an old ID, the next outage would start no checks. */
export function stopServerDownTimer(): void {
  clearTimeout(serverDownWatch.serverDownTimer);
  serverDownWatch.serverDownTimer = undefined;
}
