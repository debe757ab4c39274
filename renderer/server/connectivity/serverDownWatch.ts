/** What the probes of one page share. */
export const serverDownWatch = {
  serverDownTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** When the server was marked down. */
  serverDownMarks: [] as number[],
};

/** Without a timer, the next outage is asked about at once. */
export function stopServerDownTimer(): void {
  clearTimeout(serverDownWatch.serverDownTimer);
  serverDownWatch.serverDownTimer = undefined;
}
