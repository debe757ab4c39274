// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { Chat } from './records';
import { canPostInChat, isChannelChat, roomFieldsOf } from './roomKinds';
import { aChat, chatPayload } from './testRecords';
import { toChat } from './toChat';
import type { Payload } from './valueRules';

// The photo URLs expected below are built from this domain, so it has to be set before each test.
beforeEach(() => AppNav.Set('domain', 'acme.example.com'));

/**
 * The cast hides the null that `toChat` may return. Use this helper only with payloads that keep
 * their ID.
 */
const chatOf = (members: Payload) => toChat(chatPayload(members)) as Chat;

it('reads a room from the payload or its `room` field, and returns null without an ID', () => {
  // Comparing the two results with each other, not with a literal, keeps this test independent of
  // the fields that a chat has.
  expect(toChat({ room: chatPayload() })).toEqual(toChat(chatPayload()));
  expect([toChat(null), toChat({}), toChat({ id: null }), toChat('room')]).toEqual([null, null, null, null]);
});

// The prefix shows what the number means: `G5` is built from room 5 and `P8` from user 8. A direct
// chat without a known partner falls back to the room's ID, which gives `P5` and a null `userId`.
describe('the chat ID', () => {
  // In the note-to-self row, the creator 42 must win over `other_user_id` 8. The last row shows
  // that the string `'true'` doesn't make a note to self.
  it.each<[string, Payload, Partial<Chat>]>([
    ['channel', { room_type: 'channel' }, { id: 'G5', userId: null, isGroupChat: true }],
    ['direct chat', { room_type: 'direct', other_user_id: 8 }, { id: 'P8', userId: 8, teamId: 5, isGroupChat: false }],
    ['direct chat without another person', { room_type: 'dm' }, { id: 'P5', userId: null }],
    [
      'note to self',
      { room_type: 'direct', is_note_to_self: true, created_by_id: 42, other_user_id: 8 },
      { id: 'P42', userId: 42, isNoteToSelf: true },
    ],
    [
      'direct chat whose note-to-self flag is a string',
      { room_type: 'direct', is_note_to_self: 'true' },
      { id: 'P5', isNoteToSelf: false },
    ],
  ])('creates the chat ID of a %s', (_name, members, expected) => {
    // `toMatchObject` compares only the listed fields, so each row names just what matters for its
    // case.
    expect(chatOf(members)).toMatchObject(expected);
  });
});

describe('the kind of a room', () => {
  // Types match regardless of case. Unknown ones, such as `squad` or the number 7, become a group
  // without a subtype.
  it.each([
    ['Channel', 'channel', 'CH'],
    ['public_group', 'channel', 'CH'],
    ['ad_hoc', 'group', 'A'],
    ['squad', 'group', null],
    [7, 'group', null],
    ['ONE_ON_ONE', 'direct', null],
  ])('derives the kind of a room from its type: %s means %s', (type, roomType, convSubType) => {
    // Only the subtype `A` makes a room ad hoc, so `isAdhoc` is checked on every row.
    expect(chatOf({ room_type: type })).toMatchObject({ roomType, convSubType, isAdhoc: convSubType === 'A' });
  });

  // Without a type, `is_group` decides first: 9 members with `is_group: false` still give a direct
  // chat. With no flag, 3 members mean a group and 2 a direct chat, unless `other_user_id` is set.
  it.each<[Payload, string]>([
    [{ is_group: 'true' }, 'group'],
    [{ is_group: false, member_count: 9 }, 'direct'],
    [{ member_count: 3 }, 'group'],
    [{ member_count: 2 }, 'direct'],
    [{ member_count: 3, other_user_id: 8 }, 'direct'],
  ])('guesses the kind of a room from %j if the type is missing, and logs a warning', (members, roomType) => {
    // The spy also silences the log, so the expected warning doesn't clutter the test output.
    const warn = vi.spyOn(log, 'warn').mockImplementation(() => {});
    expect(chatOf({ room_type: null, ...members }).roomType).toBe(roomType);
    expect(warn).toHaveBeenCalledExactlyOnceWith(
      '[chatAdapters/toChat]',
      'room payload has no room_type — inferred from the rest of the row',
      { roomId: 5, isGroupChat: roomType === 'group' },
    );
  });
});

// The rows follow the order in which the level is looked up. In the third row the user has a
// setting of their own, so `notify_level` is skipped and the group gets `all`. The next two rows
// mark the limit: 51 members give `mentions`, 50 still give `all`. With no member count, the level
// stays unset.
it.each<[Payload, string | undefined]>([
  [{ default_notify_level: 'none' }, 'none'],
  [{ default_notify_level: null, notify_level: 'none', notify_level_setting: null }, 'none'],
  [{ default_notify_level: null, notify_level: 'none', notify_level_setting: 'none', room_type: 'group' }, 'all'],
  [{ default_notify_level: null, notify_level: null, member_count: 51 }, 'mentions'],
  [{ default_notify_level: null, notify_level: null, member_count: 50 }, 'all'],
  [{ default_notify_level: null, notify_level: null, member_count: null }, undefined],
])('for a room with %j, the default notification level is %s', (members, expected) => {
  expect(chatOf(members).defaultNotifyLevel).toBe(expected);
});

it('leaves out some missing fields, so that an update keeps the stored values, and sets the other missing fields to defaults', () => {
  // Written out instead of using `chatPayload`, so that all fields except these two are really
  // missing.
  const chat = toChat({ id: 5, room_type: 'channel' }) as Chat;
  for (const name of ['defaultNotifyLevel', 'serviceAccountKind', 'muteEndTime', 'lastMsgId', 'imPermission']) {
    // The key itself must be absent. A key with the value undefined would fail this check.
    expect(chat).not.toHaveProperty(name);
  }
  // Missing rights don't share one default: sending and uploading are allowed, while deleting
  // one's own messages is not.
  expect(chat).toMatchObject({ canSendIM: true, canUploadFile: true, isDirty: true, canDeleteSelfMessage: false });
  // An unknown kind and an explicit null were both sent by the server, so they give null instead
  // of a missing key.
  expect(chatOf({ service_account_kind: 'robots' }).serviceAccountKind).toBeNull();
  expect(chatOf({ mute_end_time: null }).muteEndTime).toBeNull();
});

describe('the last message and the draft', () => {
  // The first row uses the fixture's own message, with ID 77 in room 5. Without any time, the key
  // repeats the message ID in place of the time, as in `5_77_77`, and the creation time is 0. The
  // attachment text appears only when there is no body to show.
  it.each<[Payload, Partial<Chat>]>([
    [{}, { lastMsgId: '5_1714557600000_77', lastMsgCreatedAt: 1714557600000 }],
    [
      { last_message_at: null, updated_at: null },
      { lastMsgId: '5_77_77', lastMsgCreatedAt: 0 },
    ],
    [{ last_message_preview: { has_attachments: true } }, { lastMsgPreview: 'Sent an attachment' }],
    [{ last_message_preview: { body: '**Hi** @[Ana](mention:8)' } }, { lastMsgPreview: 'Hi @Ana' }],
    [{ last_message_preview: null }, { lastMsgPreview: '' }],
    [{ draft_preview: 'Hi @[Ana](mention:8)' }, { draftPreview: 'Hi @Ana' }],
    [{ draft_preview: null }, { draftPreview: null }],
  ])('reads the last message or the draft from %j', (members, expected) => {
    expect(chatOf(members)).toMatchObject(expected);
  });
});

it('shows a direct chat with the other person’s name and photo', () => {
  const partner = {
    room_type: 'direct',
    display_name: ' Chat ',
    other_user_id: 8,
    other_user_name: 'Ana',
    other_user_avatar_url: '/a.png',
    other_user_avatar_updated_at: 17,
  };
  // The update time 17 is added as `v`, so a changed photo gets a new URL.
  const photo = 'https://acme.example.com/a.png?v=17';
  expect(chatOf(partner)).toMatchObject({ name: 'Ana', photo, imageUrl: photo });
  // An address that already has a query gets `&v=17`, not a second question mark.
  expect(chatOf({ ...partner, other_user_avatar_url: '/a.png?s=1' }).photo).toBe(
    'https://acme.example.com/a.png?s=1&v=17',
  );
  // With the partner's name empty and photo missing, the room's own values are used: the display
  // name without its outer spaces, and the photo path exactly as sent.
  expect(chatOf({ ...partner, other_user_name: '', other_user_avatar_url: null, photo: '/r.png' })).toMatchObject({
    name: 'Chat',
    photo: '/r.png',
  });
});

it('a chat with unread messages is unread, and a chat with a pin time is pinned, even if the server’s flags say otherwise', () => {
  // The count arrives as a string here. `'0'` is a non-empty string and so truthy in JavaScript,
  // but must not make the chat unread.
  expect(chatOf({ unread_count: '0' })).toMatchObject({ isUnread: false, isFullAckReceived: true });
  expect(chatOf({ unread_count: '2' })).toMatchObject({ isUnread: true, unreadCount: 2, isFullAckReceived: false });
  const pinnedAt = '2024-05-01T10:00:00Z';
  // The pin time stays the string that the server sent and is not converted to milliseconds.
  expect(chatOf({ pinned_at: pinnedAt, is_pinned: false })).toMatchObject({ isPinned: true, pinnedAt });
});

it('roomFieldsOf copies only the room’s settings from a chat, and skips settings that the chat lacks', () => {
  // The default level is removed so that the test can check that a missing setting isn't added as
  // an undefined key.
  const { defaultNotifyLevel: _left, ...chat } = aChat({ messageIds: ['x'], isUnread: true });
  const fields = roomFieldsOf(chat);
  expect(fields).toMatchObject({ name: 'general', canPin: true, permissionCodes: { im_permission: 'B' } });
  // `messageIds`, `isUnread` and `id` belong to the chat and not to the room's settings, so
  // copying them could overwrite another chat's state.
  for (const name of ['defaultNotifyLevel', 'messageIds', 'isUnread', 'id']) expect(fields).not.toHaveProperty(name);
});

it('recognises channels, and chats in which the user may write', () => {
  // The subtype `GP` counts as a channel too, although `toChat` gives `CH` to the channels tested
  // above.
  expect([isChannelChat(null), isChannelChat({ convSubType: 'GP' }), isChannelChat({ convSubType: 'A' })]).toEqual([
    false,
    true,
    false,
  ]);
  // A missing `canSendIM` counts as permission, and only an explicit false takes it away. No chat
  // at all means no writing.
  expect([canPostInChat(null), canPostInChat({}), canPostInChat({ canSendIM: false })]).toEqual([false, true, false]);
  // The right to reply in threads is enough, even where new messages are forbidden.
  expect(canPostInChat({ canSendIM: false, canReplyInThread: true })).toBe(true);
});
