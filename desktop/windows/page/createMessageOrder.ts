export interface MessageOrder<Message> {
  take(message: Message): void;
  /** What comes now waits for the long message of this name. */
  holdPlace(id: string): void;
  fillPlace(id: string, message: Message): void;
  /** No long message will come any more. */
  giveUp(): void;
}

/**
 * Long messages travel on a line of their own. This hands all on in the order in which they were sent.
 * The source text of this function also runs in pages: it may use nothing from outside itself.
 */
export function createMessageOrder<Message>(deliver: (message: Message) => void): MessageOrder<Message> {
  type Place = { message?: Message };
  let queue: Place[] = [];
  const held = new Map<string, Place>();

  function flush(): void {
    for (let [first] = queue; first?.message !== undefined; [first] = queue) {
      queue.shift();
      deliver(first.message);
    }
  }

  return {
    take(message) {
      queue.push({ message });
      flush();
    },
    holdPlace(id) {
      const place: Place = {};
      held.set(id, place);
      queue.push(place);
    },
    fillPlace(id, message) {
      const place = held.get(id);
      if (!place) return;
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
