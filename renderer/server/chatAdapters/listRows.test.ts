// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { toAckReport } from './ackReport';
import { toMentionRow, toPinnedItem, toReminderRow, toSavedRow, toUnreadRow } from './listRows';
import type { ThreadSummary } from './records';
import { messagePayload } from './testRecords';
import {
  applyThreadReply,
  toParentThreadLine,
  toThreadCard,
  toThreadMessage,
  toThreadReplyPreview,
  toThreadSummary,
} from './threads';
import type { Payload } from './valueRules';

const replier = (id: number) => ({ id, name: `Person ${id}`, avatarUrl: null });

describe('a thread summary', () => {
  // The starting point for the updates below: 4 replies, the last at 900, and a thread that the
  // user doesn't follow.
  const line: ThreadSummary = {
    replyCount: 4,
    lastReplyAt: 900,
    repliers: [replier(1), replier(2), replier(3)],
    following: false,
  };

  it('reads the summary of a thread from the thread or from a reply in it', () => {
    // A payload without fields gives an empty summary, but a value that isn't a payload gives
    // null.
    expect(toThreadSummary({})).toEqual({ replyCount: 0, lastReplyAt: null, repliers: [], following: false });
    expect(toThreadSummary('x')).toBeNull();
    // The count of -2 is invalid and must be read as 0.
    const reply = { in_thread: true, parent_message_id: 7, parent_thread: { reply_count: -2 } };
    expect(toParentThreadLine(reply)).toEqual({ rootServerId: 7, replyCount: 0, lastReplyAt: null, repliers: [] });
    // Only the boolean true marks a reply in a thread. The text 'true' doesn't.
    expect(toParentThreadLine({ ...reply, in_thread: 'true' })).toBeNull();
    // With no thread details and a count of 0, the result is still a line with 0 replies, not
    // null, so the displayed count can be brought down to zero.
    const lastDeleted = { ...reply, parent_thread: null, parent_replies_count: 0 };
    expect(toParentThreadLine(lastDeleted)).toMatchObject({ rootServerId: 7, replyCount: 0 });
  });

  it('updates the summary of a thread with a new reply', () => {
    // Without an earlier summary, counting starts at 0, so the first reply gives 1.
    expect(applyThreadReply(null)).toEqual({ replyCount: 1, lastReplyAt: null, repliers: [], following: false });
    // This reply is older than the last one, 800 against 900, so the count rises from 4 to 5 but
    // the time stays. The user's own reply also makes them follow the thread.
    const next = applyThreadReply(line, { author: replier(3), createdAt: 800, isSelf: true });
    expect(next).toMatchObject({ replyCount: 5, lastReplyAt: 900, following: true });
    // Person 3 was already in the list and moves to the front instead of appearing twice.
    expect(next.repliers.map(({ id }) => id)).toEqual([3, 1, 2]);
    // The server's count of 7 wins over 4 + 1, and the later time of 1000 replaces 900.
    expect(applyThreadReply(line, { parentRepliesCount: 7, createdAt: 1000 })).toMatchObject({
      replyCount: 7,
      lastReplyAt: 1000,
    });
  });
});

it('keeps only what the thread panel shows of a message', () => {
  const message = toThreadMessage(
    messagePayload({ card: { id: 1 }, poll: { id: 2 }, link_preview: null, saved: true }),
  );
  // The ID starts with the room's ID, 5, and ends with the message's server ID, 77.
  expect(message).toMatchObject({
    id: '5_1714557600000_77',
    clientUuid: expect.any(String),
    saved: true,
    pinned: false,
  });
  expect(message?.poll?.id).toBe(2);
  // `toMatchObject` ignores additional keys, so their absence is checked separately. A
  // `link_preview` of null must leave no key either.
  for (const name of ['card', 'linkPreview', 'bodyMasked', 'chatId']) expect(message).not.toHaveProperty(name);
  expect(toThreadMessage({ body: 'x' })).toBeNull();
});

describe('a card in the list of followed threads', () => {
  // The room has no ID, and the second of the latest replies is empty.
  const entry: Payload = {
    room: { name: 'general' },
    root: messagePayload(),
    unread: 2,
    latest_replies: [{ id: 1 }, {}],
  };

  it('takes the room ID of a followed thread from its first message if the server sends the room without an ID', () => {
    expect(toThreadCard(entry)).toMatchObject({ roomId: 5, rootServerId: 77, unread: 2, root: { serverId: 77 } });
    // The empty reply is dropped, and the card remains.
    expect(toThreadCard(entry)?.latestReplies).toHaveLength(1);
    // When neither the room nor the first message gives a room ID, there is no card. The same
    // holds without a first message.
    expect(toThreadCard({ ...entry, root: messagePayload({ room_id: null }) })).toBeNull();
    expect(toThreadCard({ ...entry, root: null })).toBeNull();
  });

  it('shows no text of a reply that the user may not read', () => {
    // The mask decides, even though the payload contains the text.
    expect(toThreadReplyPreview({ id: 1, body: 'secret', body_masked: true })).toMatchObject({ message: '' });
  });
});

it('reads a mention even if fields are missing', () => {
  // The type 'dm' becomes 'direct', and a thread ID of 0 means no thread.
  expect(toMentionRow({ id: 1, room_id: 4, room_type: 'dm', thread_root_id: 0 })).toMatchObject({
    roomAccessible: true,
    roomKind: 'direct',
    threadRootId: null,
    senderId: null,
  });
  // Without any details of the room, the mention is still listed, but its room counts as not
  // accessible.
  expect(toMentionRow({ id: 1 })).toMatchObject({ roomAccessible: false, roomKind: null });
});

it('reads pinned and saved messages, and messages with a reminder', () => {
  // The body has a mention in markup, repeated spaces and a line break. The preview shows the
  // plain name and single spaces.
  const message = messagePayload({ body: 'Hi  @[Ana](mention:8)\n there ', attachments: [{ id: 1 }] });
  const shown = { text: 'Hi @Ana there', hasAttachments: true };
  expect(toPinnedItem({ ...message, pinned_by: { id: 8, name: 'Ana' } })).toMatchObject({
    ...shown,
    serverId: 77,
    roomId: 5,
    pinnedBy: { id: 8, name: 'Ana' },
  });
  expect(toPinnedItem({ ...message, id: 'x' })).toBeNull();
  // Here the message is nested in the entry, whose own ID of 1 must not be taken for the message
  // ID, 77.
  expect(toSavedRow({ id: 1, message })).toMatchObject({ ...shown, available: true, messageId: 77, roomId: 5 });
  const forwarded_from = { message_id: 3, room_id: 4, quoted_text: 'Passed on' };
  // With an empty body, the quoted text of the forwarded message is shown.
  expect(toSavedRow({ id: 1, message: { ...message, body: '', forwarded_from } })).toMatchObject({ text: 'Passed on' });
  const code = { ...message, body: 'Run this:\n```sh\ngit pull\n```' };
  // The language name "sh" after the opening fence is dropped, and line breaks become spaces.
  expect(toSavedRow({ id: 1, message: code })).toMatchObject({ text: 'Run this: ```git pull ```' });
  // The entry claims to be available but has no message, so it counts as unavailable.
  expect(toSavedRow({ id: 1, available: true })).toMatchObject({ available: false, text: '', roomId: null });
  // The reminder's room ID, 6, takes precedence over the message's, 5.
  expect(toReminderRow({ id: 1, room_id: 6, message })).toMatchObject({ ...shown, roomId: 6, messageId: 77 });
});

it('lists as unread only what users wrote in the room itself, not in threads', () => {
  const files = [{ filename: 'a.png' }, { filename: 'b.png' }];
  // Of the two files, only the name of the first is kept.
  expect(toUnreadRow({ message: messagePayload({ attachments: files }) })).toMatchObject({
    messageId: 77,
    senderId: 8,
    text: 'Good morning',
    attachmentName: 'a.png',
  });
  // Each of these changes a single field of an ordinary message, and that alone must exclude it.
  for (const other of [{ thread_only: true }, { is_system: true }, { deleted_at: 'now' }, { id: null }]) {
    expect(toUnreadRow(messagePayload(other))).toBeNull();
  }
});

it('reads who has acknowledged a message, and leaves out people without an ID', () => {
  expect(toAckReport()).toEqual({ messageId: 0, ackType: null, acknowledged: [], pending: [] });
  // People may be identified by `id` or `user_id`. The one with the ID 0 is left out.
  const report = toAckReport({ acknowledged: [{ id: 12, acknowledged_at: 5 }, { id: 0 }], pending: [{ user_id: 3 }] });
  expect(report.acknowledged).toEqual([{ id: 12, name: '', avatarUrl: '', ackedAt: 5 }]);
  // A pending person has no time of acknowledgement, which gives null and not 0.
  expect(report.pending).toMatchObject([{ id: 3, ackedAt: null }]);
});
