import { isBodyHidden } from '../conversation/row/messageRowValues';
import type { Message, ThreadMessage } from '../server/chatAdapters/records';

/**
 * Returns the IDs that identify a reply. `id` changes when the server has received the reply, but `clientUuid` stays
 * the same.
 */
export const messageIdentities = ({ id, clientUuid }: ThreadMessage): string[] =>
  clientUuid ? [id, clientUuid] : [id];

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
