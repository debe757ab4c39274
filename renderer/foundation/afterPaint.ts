/** Longer than the first picture of a start takes on a slow machine. */
const HIDDEN_WAIT_MS = 500;

/**
 * For what starts with the first view but isn't part of it. A window that is hidden paints nothing, and waits no longer
 * than this. What takes long lets some more `frames` pass: the browser tells of its picture with the next ones.
 */
export function afterPaint(work: () => void, frames = 1): () => void {
  const stop = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
  const run = () => {
    stop();
    work();
  };
  const painted = () => {
    frames -= 1;
    if (frames > 0) {
      frame = requestAnimationFrame(painted);
      return;
    }
    clearTimeout(timer);
    timer = setTimeout(run);
  };
  let timer = setTimeout(run, HIDDEN_WAIT_MS);
  let frame = requestAnimationFrame(painted);
  return stop;
}
