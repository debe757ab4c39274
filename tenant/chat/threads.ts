/*
 * Summarizes a thread for one viewer from the replies and read marks stored on its root message.
 * Replies are expected in order of time, since the last one counts as the newest.
 */
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';

const SHOWN_REPLIERS = 3;

export function unreadReplies(root: Message, person: Person): number {
  // Without a read mark, 0 makes all replies by others unread.
  const read = root.threadReads.get(person.id) ?? 0;
  return root.replies.filter((reply) => reply.id > read && reply.author !== person).length;
}

/** Describes the thread below a message. Null when the message has no replies. */
export function threadPayload(company: Company, root: Message, viewer: Person | null) {
  const { replies } = root;
  const last = replies.at(-1);
  if (!last) return null;
  // Latest repliers come first, each once: authors A, B, A, C, D give D, C, A.
  const repliers = [...new Set(replies.toReversed().map((reply) => reply.author))].slice(0, SHOWN_REPLIERS);
  return {
    reply_count: replies.length,
    last_reply_at: isoTime(last.createdAt),
    repliers: repliers.map((person) => {
      const avatar = avatarOf(company, person);
      return { id: person.id, name: person.name, avatar_url: avatar.url, avatar_updated_at: avatar.updatedAt };
    }),
    following: viewer !== null && root.followers.has(viewer.id),
  };
}
