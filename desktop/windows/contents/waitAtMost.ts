/** Waits for `work`, but no longer than the given time. A page that hangs or has crashed never responds. */
export function waitAtMost(milliseconds: number, work: Promise<unknown> | undefined): Promise<unknown> {
  return Promise.race([work, new Promise((resolve) => setTimeout(resolve, milliseconds).unref())]);
}
