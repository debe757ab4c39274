/*
 * Turns raw server messages into preview rows, leaves out those the user wrote, and orders the
 * rest by creation time.
 */
import { toUnreadRow } from '../../../server/chatAdapters/listRows';
import type { UnreadRow } from '../../../server/chatAdapters/records';
import { eachOf } from '../../../server/chatAdapters/valueRules';

/** Returns previews of the messages that other people have written, oldest first. */
export function unreadPreviewsOf(serverMessages: readonly unknown[], userId: number | string | null): UnreadRow[] {
  // Ids are compared as strings, so 7 and '7' match. Without a sender or a user id, the message
  // counts as someone else's.
  const isOwn = ({ senderId }: UnreadRow) => Boolean(senderId && userId) && String(senderId) === String(userId);
  return eachOf([...serverMessages], toUnreadRow)
    .filter((preview) => !isOwn(preview))
    .sort((one, other) => (one.createdAt ?? 0) - (other.createdAt ?? 0));
}
