import type { EventEmitter } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';

const levels: Record<string, [name: string, number: number]> = {
  debug: ['debug', 0],
  warning: ['warning', 2],
  error: ['error', 3],
  assert: ['error', 3],
};
const RELEASE_DELAY = 1000;

function textOf({ value, description, unserializableValue }: Protocol.Runtime.RemoteObject): string {
  return String(value ?? unserializableValue ?? description ?? value);
}

/**
 * Reports the page's console messages to the host. Then tells Chromium to release the logged objects, which would
 * otherwise stay in memory.
 */
export function watchConsole(page: DevToolsSession, contents: EventEmitter): void {
  // Turns off stack traces for console messages. With them, Chromium would compile all code a second time, and every
  // page would start more slowly.
  page.tell('Runtime.setMaxCallStackSizeToCapture', { size: 0 });
  let isReleasing = false;
  const releaseSoon = () => {
    if (isReleasing) return;
    isReleasing = true;
    setTimeout(() => {
      isReleasing = false;
      page.tell('Runtime.releaseObjectGroup', { objectGroup: 'console' });
    }, RELEASE_DELAY).unref();
  };
  page.on('Runtime.exceptionThrown', releaseSoon);
  page.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    if (args.some(({ objectId }) => objectId)) releaseSoon();
    if (contents.listenerCount('console-message') === 0) return;
    const [level, number] = levels[type] ?? ['info', 1];
    const { url: sourceId = '', lineNumber = 0 } = stackTrace?.callFrames[0] ?? {};
    const message = args.map(textOf).join(' ');
    const event = createEvent({ level, message, lineNumber: lineNumber + 1, sourceId });
    contents.emit('console-message', event, number, message, lineNumber + 1, sourceId);
  });
}
