/**
 * Milliseconds to wait for a frame, because a hidden window never paints one. Longer than a slow computer needs for its
 * first frame.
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
 * Runs `work` after the page was painted for the first time. The host shows the window only after this first paint, so
 * earlier work would delay the window. Returns a function that cancels `work`.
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
          // Runs `work` in a new task, because the host can't show the window until the current task has ended.
          timer = setTimeout(run);
        });
  let timer = setTimeout(run, paints ? HIDDEN_WAIT_MS : 0);
  paints?.observe({ type: 'paint' });
  return stop;
}
