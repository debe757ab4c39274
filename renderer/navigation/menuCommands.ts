const HAND_OFF_MS = 3000;

type Handler = () => void;

const handlers = new Map<string, Handler>();
const waiting = new Map<string, number>();

/**
 * Registers the function that runs a menu command. Calls the function immediately if the user chose the command while
 * its panel was still loading. Returns a function that unregisters it.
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
