import { type Consumer, createConsumer } from '@rails/actioncable';

/** How long the library may take to open a socket again that it has found dead. */
const REOPENING_MS = 1000;

/** A socket to the tenant. The token says who is there. */
export function createCableConsumer(address: string, token: string): Consumer {
  const joint = address.includes('?') ? '&' : '?';
  return createConsumer(`${address}${joint}cable_token=${encodeURIComponent(token)}`);
}

/** The part of the library's own connection that it tells nobody of. */
const connectionOf = (consumer: Consumer) =>
  (consumer as unknown as { connection?: { webSocket?: WebSocket; isActive: () => boolean } }).connection;

export const isCableActive = (consumer: Consumer): boolean => connectionOf(consumer)?.isActive() === true;

/** Ends the socket for good. The library itself forgets one that is still opening, or that it is about to open again. */
export function closeCableConsumer(consumer: Consumer): void {
  const close = () => {
    consumer.disconnect();
    connectionOf(consumer)?.webSocket?.close();
  };
  close();
  setTimeout(close, REOPENING_MS);
}
