export const serverDownWatch = {
  serverDownTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The times at which the server was marked down. */
  serverDownMarks: [] as number[],
};

/**
 * Stops the repeated checks of the server. Also clears the timer ID, because the next outage starts no checks while an
 * ID is set.
 */
export function stopServerDownTimer(): void {
  clearTimeout(serverDownWatch.serverDownTimer);
  serverDownWatch.serverDownTimer = undefined;
}
