import { ipcRenderer } from 'electron';

// biome-ignore lint/suspicious/noExplicitAny: the type of the value depends on the channel
export type Handler = (value: any) => void;

/** Calls the handler with the first value of each event until the returned function is called. */
export function listen(channel: string, handler: Handler): () => void {
  const listener = (_event: unknown, value: unknown) => handler(value);
  ipcRenderer.on(channel, listener);
  return () => void ipcRenderer.removeListener(channel, listener);
}

/** Listens to an event until the page closes. Ignores a handler that isn't a function. */
export function listenForever(channel: string, handler: Handler): void {
  if (typeof handler === 'function') listen(channel, handler);
}
