import type { EventEmitter } from 'node:events';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';

const INTERVAL = 10_000;

/**
 * Checks regularly whether the page still responds. If it hasn't responded before the next check, it counts as
 * unresponsive.
 */
export function watchResponsiveness(page: DevToolsSession, contents: EventEmitter): void {
  let isWaiting = false;
  let isHanging = false;
  const timer = setInterval(() => {
    if (isWaiting) {
      if (!isHanging) contents.emit('unresponsive', createEvent());
      isHanging = true;
      return;
    }
    isWaiting = true;
    const settle = () => {
      isWaiting = false;
      isHanging = false;
    };
    page.send('Runtime.evaluate', { expression: '0' }).then(settle, settle);
  }, INTERVAL).unref();
  page.once('disconnected', () => clearInterval(timer));
}
