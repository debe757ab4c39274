interface MessageOrder<Message, Origin> {
  take(message: Message, origin: Origin): void;
  /** What comes after this waits for the long message of this name. */
  holdPlace(id: string, origin: Origin): void;
  /** Either line may be the faster one: the place may still have to be told. */
  fillPlace(id: string, message: Message): void;
  /** Stops waiting: messages that have not come yet will not come any more. */
  giveUp(): void;
}

/**
 * Long messages travel on a line of their own. This hands all on in the order in which they were sent.
 * The source text of this function also runs in pages: it may use nothing from outside itself.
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
