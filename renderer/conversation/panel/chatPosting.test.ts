/*
 * Checks when the user may write in a chat, which notice explains a refusal, and when a full group
 * can be converted to a channel. The functions are called directly with small records, and each
 * case overrides only the fields that matter to it.
 */
import { expect, it } from 'vitest';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { canPostIn, isGroupFull, type PostingContext } from './chatPosting';
import { composerNoticeFor } from './composerNoticeFor';

const refusal = { canSendIM: false, sendRestriction: { code: 'x', message: 'Only admins write here.' } };
const direct: Partial<Chat> = { isGroupChat: false, isChannel: false, convSubType: null };
/**
 * The 50 members equal the default limit in the last test, so this room counts as full there.
 */
const room = { isChatEnabled: true, convSubType: 'A', memberCount: 50 };

// The `allowPrivate` column shows that a missing setting, `null` or `undefined`, allows direct
// chats, and that `false` forbids them.
it.each<[what: string, chat: Partial<Chat>, posting: Partial<PostingContext>, allowPrivate: unknown, canPost: boolean]>(
  [
    ['a channel', {}, {}, null, true],
    ['a room whose chat is turned off', {}, { team: { ...room, isChatEnabled: false } }, null, false],
    ['a room in which the server forbids it', refusal, {}, null, false],
    ['an archived channel', { archived: true }, {}, null, false],
    ['a channel, as a restricted user', {}, { person: { isRestricted: true } }, null, false],
    ['a direct chat', direct, { team: null }, undefined, true],
    ['a direct chat, if the company allows none', direct, { team: null }, false, false],
  ],
)('returns whether the user can write in %s', (_what, chat, posting, allowPrivate, canPost) => {
  // `posting` is spread last, so `team: null` in a direct chat replaces the default room.
  expect(canPostIn({ chat: aChat(chat), team: room, person: undefined, ...posting }, allowPrivate)).toBe(canPost);
});

it('explains why the user can’t write, and whether they can restore an archived channel', () => {
  const archived = { kind: 'archived', message: 'This channel is archived. You can read it but not post.' };
  expect(composerNoticeFor(aChat({ archived: true }))).toEqual({ ...archived, canRestore: false });
  expect(composerNoticeFor(aChat({ archived: true, canArchive: true }))).toEqual({ ...archived, canRestore: true });
  expect(composerNoticeFor(aChat(refusal))).toMatchObject({ kind: 'restricted', message: 'Only admins write here.' });
  // Without a reason there is nothing to show, although the user still can't write. A null notice
  // is therefore no proof that posting is allowed.
  expect(composerNoticeFor(aChat({ canSendIM: false, sendRestriction: null }))).toBeNull();
});

it('offers to convert a full group to a channel', () => {
  // The chat's own count is null by default, so the team's 50 is used unless a case sets another
  // count.
  const isFull = (chat: Partial<Chat>, limit = 50) =>
    isGroupFull(
      { chat: aChat({ isRoomAdmin: true, memberCount: null, ...chat }), team: room, person: undefined },
      { canCreateChannels: true, limit },
    );
  // 50 members reach a limit of 50, but 49 don't, and 50 don't reach 51. A user who isn't a room
  // admin gets no offer even when the group is full.
  expect([isFull({}), isFull({ memberCount: 49 }), isFull({ isRoomAdmin: false }), isFull({}, 51)]).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
