/**
 * Milliseconds after which the work starts even if nothing was painted. Longer than a slow computer needs for the first
 * frame.
 */
const HIDDEN_WAIT_MS = 500;

/**
 * Runs `work` after the next frame, so that it doesn't delay the view. A hidden window paints no frames, so `work` runs
 * after HIDDEN_WAIT_MS there. Returns a function that cancels it.
 */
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

const FIRST_PAINT = 'first-contentful-paint';

/**
 * Runs `work` once the first view of the page is on the screen. Earlier work would delay the window, because the host
 * shows it only then. Returns a function that cancels it.
 */
export function afterFirstPaint(work: () => void): () => void {
  const stop = () => {
    paints?.disconnect();
    clearTimeout(timer);
  };
  const run = () => {
    stop();
    work();
  };
  const isPast = performance.getEntriesByName?.(FIRST_PAINT).length > 0;
  const canTell = globalThis.PerformanceObserver?.supportedEntryTypes?.includes('paint');
  const paints =
    isPast || !canTell
      ? null
      : new PerformanceObserver((list) => {
          if (list.getEntriesByName(FIRST_PAINT).length === 0) return;
          clearTimeout(timer);
          // The host learns that the first view is painted only when this task has ended. So `work` runs in the next
          // task.
          timer = setTimeout(run);
        });
  let timer = setTimeout(run, paints ? HIDDEN_WAIT_MS : 0);
  paints?.observe({ type: 'paint' });
  return stop;
}
