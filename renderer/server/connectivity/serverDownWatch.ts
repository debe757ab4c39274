export const serverDownWatch = {
  serverDownTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The times at which the server was marked down. */
  serverDownMarks: [] as number[],
};

/**
 * Stops the repeated checks of the server. Also clears the timer ID. Otherwise, the next outage would start no checks.
 */
export function stopServerDownTimer(): void {
  clearTimeout(serverDownWatch.serverDownTimer);
  serverDownWatch.serverDownTimer = undefined;
}
