/** What the probes of one page share. */
export const serverDownWatch = {
  timer: undefined as ReturnType<typeof setInterval> | undefined,
  /** When the server was marked down. */
  marks: [] as number[],
};
