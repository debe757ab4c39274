const HAND_OFF_MS = 3000;

type Handler = () => void;

const handlers = new Map<string, Handler>();
const waiting = new Map<string, number>();

/**
 * Registers a handler. If the command was sent shortly before, while the panel was still loading, it runs immediately.
 * Returns a function that unregisters the handler.
 */
export function registerMenuCommandHandler(command: string, handler: Handler, now = Date.now()): () => void {
  handlers.set(command, handler);
  const deliveredAt = waiting.get(command);
  waiting.delete(command);
  if (deliveredAt !== undefined && now - deliveredAt <= HAND_OFF_MS) handler();
  return () => {
    if (handlers.get(command) === handler) handlers.delete(command);
  };
}

export function deliverMenuCommand(command: string, now = Date.now()): void {
  const handler = handlers.get(command);
  if (handler) handler();
  else waiting.set(command, now);
}
