import { z } from 'zod';
import { isMasked, messagePayload } from '../chat/messagePayload';
import { messageRoute } from '../chat/roomRoute';
import { mentions as isMentioned, roomsOf } from '../chat/rooms';
import { storedText } from '../chat/storedText';
import { threadPayload, unreadReplies } from '../chat/threads';
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';
import { flag, id, perPage } from '../http/fields';
import { route } from '../http/route';

const LATEST_REPLIES = 2;

const lastReplyId = (root: Message): number => root.replies.at(-1)?.id ?? 0;

function followedThreads(company: Company, person: Person): Message[] {
  return roomsOf(company, person)
    .flatMap((room) => room.messages.filter((message) => message.replies.length && message.followers.has(person.id)))
    .sort((one, other) => lastReplyId(other) - lastReplyId(one));
}

function threadCard(company: Company, root: Message, viewer: Person) {
  const { room } = root;
  return {
    root: messagePayload(company, root, viewer),
    room: { id: room.id, name: room.name, room_type: room.kind, is_public: room.isPublic, avatar: room.look },
    ...threadPayload(company, root, viewer),
    unread: unreadReplies(root, viewer),
    latest_replies: root.replies.slice(-LATEST_REPLIES).map((reply) => ({
      ...messagePayload(company, reply, viewer),
      has_attachments: reply.files.length > 0,
    })),
  };
}

function mentionsOf(company: Company, person: Person): Message[] {
  return roomsOf(company, person)
    .flatMap((room) => room.messages.filter((message) => isMentioned(message, person)))
    .sort((one, other) => other.id - one.id);
}

const isUnread = (message: Message, person: Person): boolean =>
  message.threadOnly
    ? message.id > (message.parent?.threadReads.get(person.id) ?? 0)
    : message.id > (message.room.members.get(person.id)?.lastReadId ?? 0);

function mentionRow(company: Company, message: Message, viewer: Person) {
  const avatar = avatarOf(company, message.author);
  return {
    id: message.id,
    message_id: message.id,
    room_id: message.room.id,
    room_accessible: true,
    room_name: message.room.name,
    room_type: message.room.kind,
    sender_id: message.author.id,
    sender_name: message.author.name,
    sender_avatar_url: avatar.url,
    sender_avatar_updated_at: avatar.updatedAt,
    body_excerpt: isMasked(message, viewer) ? '' : storedText(message.text, 200),
    created_at: isoTime(message.createdAt),
    unread: isUnread(message, viewer),
    thread_root_id: message.inThread ? (message.parent?.id ?? null) : null,
    thread_only: message.threadOnly,
  };
}

export const threads = [
  messageRoute(
    'GET /thread',
    { query: z.strictObject({ before_id: id.optional(), limit: perPage(50), mark_read: flag.default(true) }) },
    ({ company, me, message, query }) => {
      const before = query.before_id ?? Number.POSITIVE_INFINITY;
      const older = message.replies.filter((reply) => reply.id < before);
      const lastRead = message.threadReads.get(me.id) ?? null;
      if (query.mark_read) message.threadReads.set(me.id, lastReplyId(message));
      const page = older.slice(-query.limit);
      return {
        parent: messagePayload(company, message, me),
        replies: page.map((reply) => messagePayload(company, reply, me)),
        reply_count: message.replies.length,
        has_more: older.length > page.length,
        oldest_message_id: page[0]?.id ?? null,
        following: message.followers.has(me.id),
        last_read_reply_id: lastRead,
        summary: null,
      };
    },
  ),

  messageRoute('POST /thread/read', {}, ({ me, message }) => {
    message.threadReads.set(me.id, lastReplyId(message));
  }),

  messageRoute('POST /follow', {}, ({ me, message }) => {
    message.followers.add(me.id);
    return { root_id: message.id, following: true };
  }),
  messageRoute('DELETE /follow', {}, ({ me, message }) => {
    message.followers.delete(me.id);
    return { root_id: message.id, following: false };
  }),

  route(
    'GET /api/v1/chat/threads',
    { query: z.strictObject({ before: id.optional(), limit: perPage(30) }) },
    ({ company, me, query }) => {
      const all = followedThreads(company, me);
      const older = all.filter((root) => lastReplyId(root) < (query.before ?? Number.POSITIVE_INFINITY));
      const page = older.slice(0, query.limit);
      const last = page.at(-1);
      return {
        threads: page.map((root) => threadCard(company, root, me)),
        next_before: last && older.length > page.length ? lastReplyId(last) : null,
        unread_thread_count: all.filter((root) => unreadReplies(root, me) > 0).length,
        total_count: all.length,
      };
    },
  ),

  route(
    'GET /api/v1/chat/mentions',
    { query: z.strictObject({ before_id: id.optional(), limit: perPage(50), room_id: id.optional() }) },
    ({ company, me, query }) => {
      const all = mentionsOf(company, me).filter((message) => !query.room_id || message.room.id === query.room_id);
      const older = all.filter((message) => message.id < (query.before_id ?? Number.POSITIVE_INFINITY));
      const page = older.slice(0, query.limit);
      return {
        mentions: page.map((message) => mentionRow(company, message, me)),
        has_more: older.length > page.length,
        oldest_mention_id: page.at(-1)?.id ?? null,
        unread_count: all.filter((message) => isUnread(message, me)).length,
      };
    },
  ),
];
