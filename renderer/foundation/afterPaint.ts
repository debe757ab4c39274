/**
 * Milliseconds after which the work starts even if nothing was painted. Longer than a slow computer needs for the first
 * frame.
 */
const HIDDEN_WAIT_MS = 500;

/**
 * Runs `work` after the next frame, so that it doesn't delay the view. A hidden window paints no frames, so `work` then
 * runs after HIDDEN_WAIT_MS. Returns a function that cancels `work`.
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
 * shows the window only then. Returns a function that cancels `work`.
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
          // The host isn't told about the first view until this task has ended. `work` would delay the window, so it
          // runs in the next task.
          timer = setTimeout(run);
        });
  let timer = setTimeout(run, paints ? HIDDEN_WAIT_MS : 0);
  paints?.observe({ type: 'paint' });
  return stop;
}
