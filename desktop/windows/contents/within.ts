/** A page that hangs or has crashed answers nothing: the host goes on all the same. */
export function within(milliseconds: number, work: Promise<unknown> | undefined): Promise<unknown> {
  return Promise.race([work, new Promise((resolve) => setTimeout(resolve, milliseconds).unref())]);
}
