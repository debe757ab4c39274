/*
 * Decides whether the current user may still edit a message. The setting, the author and the text
 * are checked first, then the kind of message and its age, and a single failed condition is enough
 * to refuse.
 */
import { MINUTE_MS } from '../../../common/durations';
import { isCallKindMessage, type MessagePatterns } from '../../foundation/messageText/messageClassifier';
import type { Message, Person } from '../../server/chatAdapters/records';

const EDITABLE_MS = 15 * MINUTE_MS;
/** Types of messages without a text by the user: GIFs, files and calls. */
const TEXTLESS: ReadonlyArray<string | null> = ['GIF', 'UFO', 'AVC', 'AVE'];

/**
 * The first condition is an exception to the list: `UFO` is refused in general but accepted with
 * type `U`. A null subtype isn't in the list, so it is editable.
 */
export const isEditableText = ({ msgType, msgSubType }: Pick<Message, 'msgType' | 'msgSubType'>): boolean =>
  (msgType === 'U' && msgSubType === 'UFO') || !TEXTLESS.includes(msgSubType);

type EditedMessage = Pick<
  Message,
  'userId' | 'message' | 'msgType' | 'msgSubType' | 'createdAt' | 'isImportant' | 'isReadReceipt'
> &
  Partial<Pick<Message, 'poll' | 'forwardedFrom'>>;

interface EditTerms {
  allowEditChatMessages: unknown;
  currentUser: Partial<Pick<Person, 'id' | 'isRestricted'>> | null | undefined;
  regExps: Pick<MessagePatterns, 'vc' | 'ss'>;
}

export function canEditMessage(
  message: EditedMessage | null | undefined,
  { allowEditChatMessages, currentUser, regExps }: EditTerms,
): boolean {
  if (!message || !allowEditChatMessages) return false;
  // Both ids must exist, because two missing ones would be equal as strings. The conversion lets 7
  // match '7'.
  const isOwn = currentUser?.id != null && message.userId != null && String(currentUser.id) === String(message.userId);
  if (!isOwn || !message.message || currentUser.isRestricted) return false;
  const isSettled = message.poll || message.forwardedFrom || message.isImportant || message.isReadReceipt;
  // The limit is inclusive: a message from 12:00:00 can be edited until exactly 12:15:00. An
  // undefined `createdAt` becomes NaN, and the comparison is then false.
  const isRecent = Date.now() <= Number(message.createdAt) + EDITABLE_MS;
  return !isSettled && isRecent && isEditableText(message) && !isCallKindMessage(message, regExps);
}
