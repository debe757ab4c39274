const HIDDEN_WAIT_MS = 100;

/** For what starts with the first view but isn't part of it. A window that is hidden paints nothing, and doesn't wait. */
export function afterPaint(work: () => void): () => void {
  const stop = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
  const run = () => {
    stop();
    work();
  };
  let timer = setTimeout(run, HIDDEN_WAIT_MS);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run);
  });
  return stop;
}
