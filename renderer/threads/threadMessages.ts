import { isBodyHidden } from '../conversation/row/messageRowValues';
import type { Message, ThreadMessage } from '../server/chatAdapters/records';

/** A reply bears a key of its own until the server has it, and is the same one afterwards. */
export const messageIdentities = ({ id, clientUuid }: ThreadMessage): string[] =>
  clientUuid ? [id, clientUuid] : [id];

/** A message of the conversation as the thread keeps it. */
export const toThreadRecord = (message: Message, isOwn: boolean): ThreadMessage => ({
  ...message,
  userName: message.userName ?? null,
  userImage: message.userImage ?? null,
  mentionTags: message.mentionTags ?? {},
  clientUuid: message.clientUuid ?? null,
  isAiAuthor: message.isAiAuthor === true,
  permalink: message.permalink ?? undefined,
  bodyMasked: isBodyHidden(message, isOwn),
});
