/*
 * Feeds sample payloads to the schemas for rooms, channels, members, mentions, user search and the
 * chat configuration. Each row holds a title, a schema, a response and the expected outcome, and
 * `testResponses` makes one test of it. The schemas are called directly, so the repair of null
 * values and numeric strings in `safeParseResponse` plays no part, except inside lists made with
 * `listOf`.
 */
import { describe } from 'vitest';
import { chatConfigSchema, pusherAuthSchema, pusherBatchAuthSchema } from './chatConfig';
import {
  channelListSchema,
  channelSchema,
  chatRoomSchema,
  mentionableUsersSchema,
  roomMembersSchema,
  roomPageSchema,
  userSearchSchema,
} from './rooms';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about rooms', () => {
  // Serves both forms of the mentionable people below: the bare list and the object with `users`.
  const person = { id: 3, name: 'Ann' };
  // `is_muted: null` is refused because the schema alone is strict; `safeParseResponse` would
  // delete the key and accept the room at its second attempt. The page with undeclared keys spells
  // out its result instead of using `same`, because the outer `extra` disappears. The page with a
  // null ID shows that one invalid room refuses the whole page.
  testResponses([
    ['a room with only its ID', chatRoomSchema, { id: '17' }, same],
    ['a room without id', chatRoomSchema, { name: 'General' }, refused],
    ['a room with keys of a newer server', chatRoomSchema, { id: 1, colour: 'red', avatar: { shape: 'round' } }, same],
    [
      'a room with null in fields that may be null',
      chatRoomSchema,
      { id: 1, topic: null, last_message_preview: null },
      same,
    ],
    ['a room with null in a field that may not be null', chatRoomSchema, { id: 1, is_muted: null }, refused],
    [
      'a room with permissions of any type',
      chatRoomSchema,
      { id: 1, im_permission: ['a', 1], device_sub_status: 4 },
      same,
    ],
    ['a room whose preview is a string', chatRoomSchema, { id: 1, last_message_preview: 'Hello' }, same],
    [
      'a room whose preview is an object',
      chatRoomSchema,
      { id: 1, last_message_preview: { body: 'Hello', extra: 1 } },
      same,
    ],
    ['a room whose preview is a number', chatRoomSchema, { id: 1, last_message_preview: 5 }, refused],
    [
      'a page of rooms with undeclared keys (only those of the page itself are dropped)',
      roomPageSchema,
      { rooms: [{ id: 1, extra: 1 }], meta: { total_pages: 2, extra: 1 }, extra: 1 },
      { rooms: [{ id: 1, extra: 1 }], meta: { total_pages: 2, extra: 1 } },
    ],
    ['a page with one invalid room', roomPageSchema, { rooms: [{ id: 1 }, { id: null }] }, refused],
    [
      'a channel with the reason why the user can’t join',
      channelSchema,
      { id: 1, joined: false, join_restriction: { code: 'full' } },
      same,
    ],
    ['a channel with an invalid field', channelSchema, { id: 1, unread_count: 'many' }, refused],
    ['a channel list without channels', channelListSchema, { meta: {} }, refused],
    ['members with undeclared user keys', roomMembersSchema, [{ id: 1, user: { pronouns: 'they' } }], same],
    ['mentionable people as a list', mentionableUsersSchema, [person], same],
    ['mentionable people in an object', mentionableUsersSchema, { users: [person], more: false }, same],
    ['mentionable people that are null', mentionableUsersSchema, { users: null }, refused],
    ['a search without results', userSearchSchema, {}, same],
  ]);
});

describe('schemas for server responses about the chat configuration', () => {
  // In a batch, a channel listed under `errors` leaves the response valid, but an entry under
  // `auths` that lacks its `auth` string refuses the whole batch, not just that channel.
  testResponses([
    ['no Ask AI account', chatConfigSchema, { ask_ai_account: null }, same],
    ['an Ask AI account whose ID is a string', chatConfigSchema, { ask_ai_account: { id: '5', name: 'AI' } }, refused],
    ['undeclared settings', chatConfigSchema, { pusher: { pusher_cluster: 'eu' }, attachment_rules: [1] }, same],
    ['a channel authorization without signature', pusherAuthSchema, { channel_data: '{}' }, refused],
    ['an empty batch authorization', pusherBatchAuthSchema, {}, same],
    [
      'a batch with a refused channel',
      pusherBatchAuthSchema,
      { auths: { a: { auth: 'k:s' } }, errors: { b: {} } },
      same,
    ],
    ['a batch entry without signature', pusherBatchAuthSchema, { auths: { a: {} } }, refused],
  ]);
});
