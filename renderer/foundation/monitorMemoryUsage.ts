import { log } from './log/log';

const EVERY_MS = 30_000;
const JUMP_MB = 30;
const HIGH_MB = 1000;

/** The size of the JavaScript heap. Only Chromium has this API, which isn't standardized. */
const heapMegabytes = (): number =>
  (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize / 1024 / 1024;

let timer: ReturnType<typeof setInterval> | undefined;

/** Logs when the memory use of the page is high or grows quickly, until the page is closed. */
export function monitorMemoryUsage(): void {
  if (timer !== undefined) return;
  let previous = 0;
  timer = setInterval(() => {
    try {
      const used = heapMegabytes();
      const isHigh = used > HIGH_MB;
      if (isHigh || (previous > 0 && used - previous > JUMP_MB)) {
        const text = `Heap Used: ${used.toFixed(2)} MB (previous heap: ${previous.toFixed(2)} MB)`;
        log[isHigh ? 'warn' : 'info'](text);
      }
      previous = used;
    } catch (error) {
      log.error('[utils monitorMemoryUsage setInterval]', error);
      clearInterval(timer);
    }
  }, EVERY_MS);
}
