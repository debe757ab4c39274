import { type Consumer, createConsumer } from '@rails/actioncable';

/** Milliseconds after which the WebSocket is closed again, in case the library has reopened it. */
const REOPENING_MS = 1000;

/** Creates a WebSocket connection to the company's server. The token identifies the user. */
export function createCableConsumer(address: string, token: string): Consumer {
  const joint = address.includes('?') ? '&' : '?';
  return createConsumer(`${address}${joint}cable_token=${encodeURIComponent(token)}`);
}

/** Returns the WebSocket library's internal connection. The types of the library don't declare it. */
const connectionOf = (consumer: Consumer) =>
  (consumer as unknown as { connection?: { webSocket?: WebSocket; isActive: () => boolean } }).connection;

export const isCableActive = (consumer: Consumer): boolean => connectionOf(consumer)?.isActive() === true;

/**
 * Closes the WebSocket for good. The library's own `disconnect` does not close a WebSocket that is still opening or
 * about to be reopened.
 */
export function closeCableConsumer(consumer: Consumer): void {
  const close = () => {
    consumer.disconnect();
    connectionOf(consumer)?.webSocket?.close();
  };
  close();
  setTimeout(close, REOPENING_MS);
}
