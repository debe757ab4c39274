import { z } from 'zod';
import type { Message, Room } from '../company/records';
import { flag, id, perPage } from '../http/fields';

export const messagePageRules = z.strictObject({
  before_id: id.optional(),
  after_id: id.optional(),
  around_id: id.optional(),
  limit: perPage(50),
  include_thread_replies: flag.default(false),
  /**
   * True when the client shows threads separately. Replies that appear only in a thread are then left out, even if
   * `include_thread_replies` is true.
   */
  threads: flag.default(false),
  /** By default, loading messages marks the room as read. */
  mark_read: flag.default(true),
});

type Query = z.output<typeof messagePageRules>;

/**
 * Returns one page of the room's messages, the oldest first: the newest page, or the one before, after or around a
 * given message.
 */
export function pageOfMessages(room: Room, query: Query): { messages: Message[]; hasMore: boolean } {
  const withReplies = query.include_thread_replies && !query.threads;
  const all = withReplies ? room.messages : room.messages.filter((message) => !message.threadOnly);
  const { limit } = query;
  if (query.after_id !== undefined) {
    const after = query.after_id;
    const newer = all.filter((message) => message.id > after);
    return { messages: newer.slice(0, limit), hasMore: newer.length > limit };
  }
  let end = all.length;
  if (query.before_id !== undefined) {
    const before = query.before_id;
    end = all.findLastIndex((message) => message.id < before) + 1;
  } else if (query.around_id !== undefined) {
    const around = query.around_id;
    end = Math.min(all.length, all.findLastIndex((message) => message.id <= around) + 1 + Math.floor(limit / 2));
  }
  const start = Math.max(0, end - limit);
  return { messages: all.slice(start, end), hasMore: start > 0 };
}
