// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { AppNav } from '../../foundation/session/AppNav';
import type { Message } from './records';
import { messagePayload } from './testRecords';
import { type MessageContext, toMessage } from './toMessage';
import type { Payload } from './valueRules';

// `AppNav` is shared by all tests in the file, so the domain is set again before each one.
beforeEach(() => AppNav.Set('domain', 'acme.example.com'));

/**
 * The cast drops null from the type. That holds here because `toMessage` returns null only when
 * the payload isn't an object.
 */
const messageOf = (members: Payload, context?: MessageContext) =>
  toMessage(messagePayload(members), context) as Message;

// The message ID joins room, time and server ID with underscores. A missing time becomes 0, so the
// server ID takes its place and message 9 in room 5 gets `5_9_9`. Without a group flag the chat ID
// comes from the author, here `P8`; with the flag it comes from the room, here `G6`. A `chatId`
// from the caller wins over both, and an unknown room gives no chat at all.
it.each<[string, Payload, MessageContext, Partial<Message>]>([
  [
    'from the room, the time and the server ID',
    {},
    {},
    { id: '5_1714557600000_77', serverId: 77, teamId: 5, chatId: 'P8' },
  ],
  [
    'with the server ID instead of a missing time',
    { id: 9, created_at: null },
    {},
    { id: '5_9_9', createdAt: null, serverId: 9 },
  ],
  [
    'with the client’s ID before the server has stored the message',
    { id: null, client_uuid: 'u' },
    {},
    { id: 'u', serverId: null },
  ],
  [
    'with the caller’s room instead of the one in the payload',
    {},
    { teamId: 6, isGroupChat: true },
    { id: '6_1714557600000_77', chatId: 'G6' },
  ],
  ['with the caller’s chat', {}, { chatId: 'P1' }, { chatId: 'P1' }],
  ['without a chat if the room is unknown', { room_id: null }, {}, { chatId: null, teamId: null }],
])('sets the IDs of a message (%s)', (_name, members, context, expected) => {
  expect(messageOf(members, context)).toMatchObject(expected);
});

// In the second case `message` holds a string, so the payload itself is taken as the message and
// the string becomes its text.
it('reads a message from the payload’s `message` field, or from the payload itself if that field contains only text', () => {
  expect(toMessage({ message: messagePayload() })).toEqual(toMessage(messagePayload()));
  expect(toMessage({ id: 1, message: 'Hello' })?.message).toBe('Hello');
  expect(toMessage(undefined)).toBeNull();
});

// The type is compared in lower case, which is why `T` and `D` match. An unknown type such as `x`
// sets neither flag.
it.each([
  ['T', true, false],
  ['important', true, false],
  ['D', false, true],
  ['read_receipt', false, true],
  ['x', false, false],
])('reads the acknowledgement type %s', (ackType, isImportant, isReadReceipt) => {
  expect(messageOf({ ack_type: ackType })).toMatchObject({ isImportant, isReadReceipt });
  // `is_important` is enough on its own, so it also marks a message whose type asks for a read
  // receipt.
  expect(messageOf({ ack_type: ackType, is_important: true }).isImportant).toBe(true);
});

it('reads mentions from the text, unless the server sends a list of them', () => {
  const body = 'Hi @[Ana](mention:8)';
  const ana = { mentionUserName: '8', mentionName: 'Ana', id: '8' };
  expect(messageOf({ body, mention_tags: {} })).toMatchObject({ message: 'Hi @8', mentionTags: { 8: ana } });
  // With a filled list the text stays as it was sent, markup included.
  expect(messageOf({ body, mention_tags: { 8: ana } })).toMatchObject({ message: body, mentionTags: { 8: ana } });
  // The channel with the ID 0 is dropped, so one of the two remains.
  expect(messageOf({ mention_channels: [{ id: 5, name: 'x' }, { id: 0 }] }).mentionChannels).toHaveLength(1);
  expect(messageOf({})).not.toHaveProperty('mentionChannels');
});

it('merges reactions, so that each emoji and each of its users appears once', () => {
  // User 2 reacts with 👍 twice, once alone and once in the nested form, but is listed once. The
  // element without an emoji is left out, and the user ID `'4'` becomes a number.
  const reactions = [
    { emoji: '👍', user_id: 1 },
    { user_id: 9 },
    { emoji: '🎉', user_id: '4' },
    { emoji: '👍', user_id: 2 },
    { reaction: { emoji: '👍', user_ids: [2, 3] } },
  ];
  // Older servers send `reaction_data` instead of `reactions`.
  for (const payload of [{ reactions }, { reactions: undefined, reaction_data: reactions }]) {
    // Emojis keep the order in which they first appear, so 👍 stays before 🎉.
    expect(messageOf(payload).reactions).toEqual([
      { key: '👍', user_ids: [1, 2, 3] },
      { key: '🎉', user_ids: [4] },
    ]);
  }
});

describe('attachments', () => {
  const file = { id: 3, filename: 'a.png', byte_size: 10, download_url: '/d', url: '/u' };

  it('reads attachments from a list or from a single file', () => {
    // Without a file, `attachment` is an empty object and not null, so its fields can be read
    // without a check.
    expect(messageOf({})).toMatchObject({ attachment: {}, attachments: [] });
    const alone = messageOf({ attachment: file });
    expect(alone.attachments).toEqual([alone.attachment]);
    const listed = messageOf({ attachments: [file, { id: 4 }] });
    expect(listed.attachment).toEqual(listed.attachments[0]);
    expect(listed.attachments.map(({ id }) => id)).toEqual([3, 4]);
  });

  // The place has no ID, so it is passed over for the first listed attachment that has one. The
  // second payload checks that this also holds when the place is sent as the single `attachment`.
  it('shows the first file of a message, even if another kind of attachment, such as a place, precedes it', () => {
    const place = { kind: 'place', latitude: 52 };
    for (const payload of [{ attachments: [place, file] }, { attachment: place, attachments: [place, file] }]) {
      expect(messageOf(payload).attachment.name).toBe('a.png');
    }
  });

  // Each row changes the base file, whose `url` is `/u` and `download_url` is `/d`. Of these two
  // relative addresses `/u` wins, and `/d` is used only when `url` is missing. `short_url` wins
  // over both, and so does a `download_url` that is absolute, even with its scheme in capitals.
  it.each<[Payload, Payload]>([
    [{}, { name: 'a.png', downloadUrl: '/u', storageUrl: '/u', processingStatus: 'ready' }],
    [{ download_url: 'HTTPS://x/y' }, { downloadUrl: 'HTTPS://x/y' }],
    [{ url: null }, { downloadUrl: '/d' }],
    [{ short_url: '/s' }, { downloadUrl: '/s' }],
    [{ duration_ms: '1200' }, { durationMs: 1200 }],
    [{ byte_size: null, size: '12' }, { size: 12 }],
  ])('reads an attachment with %j', (members, expected) => {
    expect(messageOf({ attachment: { ...file, ...members } }).attachment).toMatchObject(expected);
  });

  // The field must be absent, not null or 0.
  it('reads the duration of an attachment only if it is a positive number', () => {
    for (const duration of [0, 'long', null]) {
      expect(messageOf({ attachment: { ...file, duration_ms: duration } }).attachment).not.toHaveProperty('durationMs');
    }
  });
});

// The payload holds nothing but an ID. A field set to null would count as known, and merging the
// record into a stored message would erase the stored value.
it('leaves out extras, such as a card or a poll, that the payload does not contain', () => {
  const record = toMessage({ id: 1 }) as Message;
  const blocks = [
    'pinned',
    'saved',
    'driveFile',
    'linkPreview',
    'isDeleted',
    'bodyMasked',
    'card',
    'poll',
    'transcript',
  ];
  for (const name of [...blocks, 'notepadTask', 'aiAffordances', 'lastAckAt', 'permalink']) {
    expect(record).not.toHaveProperty(name);
  }
});

// The same payload is read twice, first as it is and then with `deleted_at`, so the deletion alone
// explains the difference.
it('removes the pin, file and link preview of a deleted message', () => {
  const driveFile = { id: 4, drive_id: 'd', name: 'Plan', byte_size: 1, extra: true };
  const shown = {
    pinned: true,
    pinned_at: '2024-05-01T10:00:00Z',
    pinned_by: { id: 2, name: 'Bo' },
    drive_file: driveFile,
    link_preview: { url: 'https://x.example', title: 'X' },
  };
  expect(messageOf(shown)).toMatchObject({
    pinned: true,
    pinnedAt: 1714557600000,
    pinnedBy: { id: 2, name: 'Bo' },
    driveFile: { id: '4', drive_id: 'd', name: 'Plan', byte_size: 1, content_type: null },
    linkPreview: { title: 'X' },
  });
  // These fields are null here and not absent, so that an update clears what was stored before the
  // deletion.
  const gone = { pinned: false, pinnedAt: null, pinnedBy: null, driveFile: null, linkPreview: null, isDeleted: true };
  expect(messageOf({ ...shown, deleted_at: '2024-05-02T10:00:00Z' })).toMatchObject(gone);
  // A negative size fails the schema check, which rejects the whole file. A masked body hides the
  // file too, although the message isn't deleted.
  expect(messageOf({ drive_file: { ...driveFile, byte_size: -1 } }).driveFile).toBeNull();
  expect(messageOf({ drive_file: driveFile, body_masked: true })).toMatchObject({ driveFile: null, bodyMasked: true });
});

// A null `parent` is skipped in favour of `reply`, and a null `body` in favour of `message`. The
// preview falls back to `url`, as the file has no `preview_url`.
it('reads the message that a reply refers to', () => {
  const parent = { id: 3, body: null, message: 'Old', user_id: 4, created_at: 5, attachment: { id: 1, url: '/u' } };
  expect(messageOf({ parent: null, reply: parent }).repliedMsg).toEqual({
    id: 3,
    createdAt: 5,
    message: 'Old',
    userId: 4,
    userName: null,
    ackType: null,
    isDeleted: false,
    attachment: { id: 1, name: '', previewUrl: '/u', contentType: '' },
  });
});

it('removes invisible characters from a file name, because they could disguise an .exe file', () => {
  // U+202E makes the text after it run from right to left, so this name would be displayed as
  // `invoiceexe.pdf`.
  const file = { id: 3, filename: 'invoice\u202efdp.exe' };
  const message = messageOf({ attachment: file, parent_message: { id: 2, attachment: file } });
  expect(message.attachment.name).toBe('invoicefdp.exe');
});
