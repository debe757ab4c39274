import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';

/** The last result of `quotedMessageIds`. All rows of a chat use it until the list of messages changes. */
let found: { keys: readonly string[]; ids: ReadonlySet<number> } = { keys: [], ids: new Set() };

/** Returns the server IDs of all messages that are quoted in loaded replies of the chat. */
export function quotedMessageIds({ messages }: RootState, { messageIds: keys }: Pick<Chat, 'messageIds'>) {
  if (found.keys !== keys)
    found = { keys, ids: new Set(keys.map((key) => Number(messages.byId.get(key)?.repliedMsg?.id))) };
  return found.ids;
}
