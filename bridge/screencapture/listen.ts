import { ipcRenderer } from 'electron';

// biome-ignore lint/suspicious/noExplicitAny: the type of the value depends on the channel
export type Handler = (value: any) => void;

/** Listens to an event until the returned function is called. The handler receives only the event's first value. */
export function listen(channel: string, handler: Handler): () => void {
  const listener = (_event: unknown, value: unknown) => handler(value);
  ipcRenderer.on(channel, listener);
  return () => void ipcRenderer.removeListener(channel, listener);
}

/** Listens to an event until the page closes. Ignores a handler that isn't a function. */
export function listenForever(channel: string, handler: Handler): void {
  if (typeof handler === 'function') listen(channel, handler);
}
