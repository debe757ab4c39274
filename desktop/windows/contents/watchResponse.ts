import type { EventEmitter } from 'node:events';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';

const INTERVAL = 10_000;

/**
 * Sends a request to the page at regular intervals. If there is no response before the next one, the page counts as
 * unresponsive.
 */
export function watchResponse(page: DevToolsSession, contents: EventEmitter): void {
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
