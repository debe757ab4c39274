import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';

/** Found once for all rows of a chat, and anew when its messages have changed. */
let found: { keys: readonly string[]; ids: ReadonlySet<number> } = { keys: [], ids: new Set() };

/** What the server calls those messages of a chat that loaded ones answer. */
export function quotedMessageIds({ messages }: RootState, { messageIds: keys }: Pick<Chat, 'messageIds'>) {
  if (found.keys !== keys)
    found = { keys, ids: new Set(keys.map((key) => Number(messages.byId.get(key)?.repliedMsg?.id))) };
  return found.ids;
}
