import type { Message } from '../../server/chatAdapters/records';

type Texts = Partial<Pick<Message, 'message' | 'translatedText'>>;

/** If a change contains a new text, also removes the translation, which belongs to the old text. */
export function changeOfMessage<Change extends Texts>(known: Texts | undefined, change: Change): Change {
  const isOutdated = known?.translatedText && change.message !== undefined && change.message !== known.message;
  return isOutdated ? { translatedText: null, ...change } : change;
}
