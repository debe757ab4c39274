/** Longer than the first picture of a start takes on a slow machine. */
const HIDDEN_WAIT_MS = 500;

/** For what comes with a view but isn't part of it. A window that is hidden paints nothing, and waits no longer than this. */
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
 * For what comes with the page's first view: runs when that stands on the screen, some frames after it was drawn. Until
 * then the host waits to show the window.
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
          // The host hears of it at the end of this task.
          timer = setTimeout(run);
        });
  let timer = setTimeout(run, paints ? HIDDEN_WAIT_MS : 0);
  paints?.observe({ type: 'paint' });
  return stop;
}
