import { translator } from '../foundation/text/translator';
import type { Chat, Restriction } from '../server/chatAdapters/records';
import { isChannelChat } from '../server/chatAdapters/roomKinds';

/**
 * Returns the reason why a chat doesn't allow important messages or read receipts: the server's, or else a general one.
 */
export function ackRefusalSentence(
  chat: Pick<Chat, 'isChannel' | 'roomType' | 'convSubType'>,
  restriction: Restriction | null | undefined,
  ackRefusal: string | null,
): string {
  const said = restriction?.message.trim();
  if (said) return said;
  return (isChannelChat(chat) && ackRefusal) || translator.__('chat_ack_not_available_here');
}
