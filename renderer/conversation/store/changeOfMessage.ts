import type { Message } from '../../server/chatAdapters/records';

type Texts = Partial<Pick<Message, 'message' | 'translatedText'>>;

/** Returns the change to a message. If the change contains a new text, it also removes the old translation. */
export function changeOfMessage<Change extends Texts>(known: Texts | undefined, change: Change): Change {
  const isOutdated = known?.translatedText && change.message !== undefined && change.message !== known.message;
  return isOutdated ? { translatedText: null, ...change } : change;
}
