// @vitest-environment jsdom

import { expect, it } from 'vitest';
import { channelInitials, channelLookTile } from '../../channels/ChannelAvatar';
import { Table } from '../../foundation/store/Table';
import type { Chat, Message, Person } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { directChatPerson } from '../store/directChatPerson';
import { serviceAccountKindOf } from '../store/serviceAccountKindOf';
import { isChatListUnread } from '../store/unreadRules';
import { mutedUntilLabel } from '../wording/mutedUntilLabel';
import { chatPreviewText } from './chatPreviewText';

/**
 * Name and topic are empty by default, so a test reaches the fallback names unless it sets one of
 * them.
 */
const direct = (members: Partial<Chat> = {}) =>
  aChat({ id: 'P8', userId: 8, teamId: 42, isGroupChat: false, name: '', topic: '', ...members });
/**
 * A chat finds this single message through the key `k`, either in `messageIds` or in `lastMsgId`.
 */
const withMessage = (members: Partial<Message>) => Table.of({ k: aMessage({ id: 'k', ...members }) });

// The first case has five unread messages but a full acknowledgement, so it counts as read. The
// last two differ only in `hasReplyToMe`, which makes a muted chat count again although
// `hideMuted` is on.
it.each<[Partial<Chat>, hideMuted: boolean, unread: boolean]>([
  [{ isFullAckReceived: true, unreadCount: 5 }, false, false],
  [{ isFullAckReceived: false }, false, true],
  [{ isFullAckReceived: false, isMuted: true }, true, false],
  [{ isFullAckReceived: false, isMuted: true, hasReplyToMe: true }, true, true],
])('whether a chat with %j counts as unread when hideMuted is %s: %s', (members, hideMuted, unread) => {
  expect(isChatListUnread(aChat(members), hideMuted)).toBe(unread);
});

it('the row of a chat shows the draft, or else the last message unless it asks for a read receipt', () => {
  const chat = aChat({ messageIds: ['k'], lastMsgPreview: 'Hello', draftPreview: null });
  // Sent by user 8 and not yet acknowledged. The reader in `preview` is user 7, so the text must
  // be withheld.
  const receipt = { isReadReceipt: true, markAsAcked: false, userId: 8 };
  const preview = (members: Partial<Message>, fields: Partial<Chat> = {}) =>
    chatPreviewText({ ...chat, ...fields }, withMessage(members), 7);
  // `$&` has a special meaning in the replacement string of `String.replace`, so it shows whether
  // the draft is inserted literally. The draft also wins over the read receipt.
  expect(preview(receipt, { draftPreview: 'Costs $& more' })).toBe('Draft: Costs $& more');
  expect(preview({})).toBe('Hello');
  // Created at 2, the failed message is at least as new as the chat's last message at 1, so the
  // failure is shown. In the next case the last message is from 3, and its preview is shown
  // instead.
  expect(preview({ isSendFailed: true, createdAt: 2 }, { lastMsgCreatedAt: 1 })).toBe('Send Failed');
  expect(preview({ isSendFailed: true, createdAt: 2 }, { lastMsgCreatedAt: 3 })).toBe('Hello');
  expect(preview({}, { lastMsgPreview: 'https://static.klipy.com/ii/a_b_/cat.gif' })).toBe('GIF');
  // The input has 39,000 characters that alternate between left-to-right and right-to-left
  // letters.
  expect(preview({}, { lastMsgPreview: 'aא'.repeat(19_500) })).toHaveLength(500);
  expect(preview(receipt)).toBe('Sender of the message will be notified when you read it');
  // User 7 is now the sender as well as the reader, and people's own messages are never withheld
  // from them.
  expect(preview({ ...receipt, userId: 7 })).toBe('Hello');
  expect(preview({ ...receipt, markAsAcked: true })).toBe('Hello');
  // With no loaded message IDs, the message is looked up through `lastMsgId`.
  expect(preview(receipt, { messageIds: [], lastMsgId: 'k' })).toMatch('notified');
});

it("takes the name and photo of a direct chat from the other user's profile, or else from the chat", () => {
  const ana = { id: 8, name: 'Ana', photo: 'a.png', statusMsg: 'Busy', onlineState: '0_ONLINE' } as Person;
  const people = Table.of({ 8: ana });
  // `toBe` demands the stored object itself, not an equal copy.
  expect(directChatPerson(direct(), people)).toBe(ana);
  expect(directChatPerson(direct({ isNoteToSelf: true }), people)).toMatchObject({
    name: 'Ana (you)',
    avatarName: 'Ana',
    statusMsg: '',
  });
  // Without a profile, the name comes from the chat. A name of only spaces is skipped in favour of
  // the topic; without either, the room number is used, and without a room just "Chat".
  const nobody = Table.empty<Person>();
  const nameOf = (members: Partial<Chat>) => directChatPerson(direct(members), nobody)?.name;
  expect([nameOf({}), nameOf({ teamId: null }), nameOf({ name: ' ', topic: 'Ana L.' })]).toEqual([
    'Chat (#42)',
    'Chat',
    'Ana L.',
  ]);
  expect(directChatPerson(direct(), nobody)?.onlineState).toBe('9_OFFLINE');
  expect(directChatPerson(aChat(), nobody)).toBeNull();
});

it('a direct chat that contains an approval request belongs to a service account, unless the server says otherwise', () => {
  // Removes the key entirely, because a missing `serviceAccountKind` and one that is null mean
  // different things below.
  const { serviceAccountKind: _, ...untold } = direct({ messageIds: ['k'] });
  const approval = withMessage({ card: { id: 1 } as never });
  expect(serviceAccountKindOf(untold as Chat, approval)).toBe('approvals');
  // Null is an answer from the server, so the approval card in the message no longer decides.
  expect(serviceAccountKindOf({ ...untold, serviceAccountKind: null } as Chat, approval)).toBeNull();
  expect(serviceAccountKindOf(aChat({ messageIds: ['k'] }), approval)).toBeNull();
});

it('the label of a muted chat shows the end of the mute', () => {
  const now = Date.parse('2024-06-01T12:00:00Z');
  const choice = 'Chat is muted until you choose to unmute it. Click to unmute now.';
  // Leaves the hour open and checks only that the end falls on a full hour.
  expect(mutedUntilLabel('2024-06-01T13:00:00Z', now)).toMatch(
    /^Chat is muted until .*\d:00.*\. Click to unmute now\.$/,
  );
  // No end, an unreadable end, an end one millisecond ago and an end 400 days ahead all give the
  // label without a time.
  for (const end of [null, 'soon', now - 1, now + 400 * 86_400_000]) expect(mutedUntilLabel(end, now)).toBe(choice);
});

// Underscores and dashes both separate words. Of the three words in the first name, only the first
// and the last give a letter.
it.each([
  ['product_launch-team', 'PT'],
  ['general', 'G'],
  [' _ ', ''],
  [null, ''],
])('shortens the channel name %j to %j', (name, initials) => {
  expect(channelInitials(name)).toBe(initials);
});

it('shows a coloured tile for a channel that has a custom emoji or colour', () => {
  expect(channelLookTile({ emoji: '🌱', color: 'teal' }, 'general')).toEqual({ colour: 'teal', text: '🌱' });
  // An unknown colour becomes neutral, and the initials replace the missing emoji. The tile is
  // still shown.
  expect(channelLookTile({ emoji: null, color: 'magenta' }, 'general')).toEqual({ colour: 'neutral', text: 'G' });
  expect([channelLookTile(null, 'general'), channelLookTile({ color: 'red' }, '')]).toEqual([null, null]);
});
