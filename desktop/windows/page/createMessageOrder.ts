interface MessageOrder<Message, Origin> {
  take(message: Message, origin: Origin): void;
  /** Called when a long message is announced. All later messages wait until it has arrived. */
  holdPlace(id: string, origin: Origin): void;
  /** Called when a long message has arrived. This can happen before it is announced. */
  fillPlace(id: string, message: Message): void;
  /**
   * Called when a document has closed. Its long messages may never arrive, so later messages no longer wait for them.
   */
  giveUp(): void;
}

/**
 * Delivers messages in the order in which they were sent, although long messages arrive through a separate connection.
 * This function is also passed to pages as a string, so it can't use imports or closures.
 */
export function createMessageOrder<Message, Origin>(
  deliver: (message: Message, origin: Origin) => void,
): MessageOrder<Message, Origin> {
  type Place = { origin: Origin; message?: Message };
  let queue: Place[] = [];
  const held = new Map<string, Place>();
  const early = new Map<string, Message>();

  function flush(): void {
    for (let [first] = queue; first?.message !== undefined; [first] = queue) {
      queue.shift();
      deliver(first.message, first.origin);
    }
  }

  return {
    take(message, origin) {
      queue.push({ message, origin });
      flush();
    },
    holdPlace(id, origin) {
      const place: Place = { origin };
      queue.push(place);
      const message = early.get(id);
      if (message === undefined) held.set(id, place);
      else {
        early.delete(id);
        place.message = message;
        flush();
      }
    },
    fillPlace(id, message) {
      const place = held.get(id);
      if (!place) {
        early.set(id, message);
        return;
      }
      held.delete(id);
      place.message = message;
      flush();
    },
    giveUp() {
      held.clear();
      queue = queue.filter((place) => place.message !== undefined);
      flush();
    },
  };
}
