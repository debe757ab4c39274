import type { Message } from '../../server/chatAdapters/records';

type Texts = Partial<Pick<Message, 'message' | 'translatedText'>>;

/** What changes in a message with some of its fields: another text takes the translation of the old one with it. */
export function changeOfMessage<Change extends Texts>(known: Texts | undefined, change: Change): Change {
  const isOutdated = known?.translatedText && change.message !== undefined && change.message !== known.message;
  return isOutdated ? { translatedText: null, ...change } : change;
}
