/*
 * Checks `positionAfter` with a table of changes to an open chat. Each case lays two sets of
 * overrides over one base chat, adds how the user is viewing the list, and names the expected
 * result: the end, a row with its distance, or null when the list must not move.
 */
import { expect, it } from 'vitest';
import { aChat } from '../../server/chatAdapters/testRecords';
import { positionAfter, type ScrolledChat, toScrolledChat } from './scrollPositions';

/**
 * The base chat has its last message in view, is fully loaded and has no landing pending. These
 * fields are set after `toScrolledChat`, so they win over whatever `aChat` contains, and each case
 * has to name just what differs.
 */
const chat: ScrolledChat = {
  ...toScrolledChat(aChat()),
  messageIds: ['a', 'b', 'c'],
  messageIdInView: 'c',
  isDirty: false,
  landOnAnchorPending: false,
  openUnreadCount: 0,
};
/**
 * The base list with one message appended. The case of a sent message uses `a, b, d` instead: its
 * last ID is new as well, but the length stays 3, and the list must not move.
 */
const more = ['a', 'b', 'c', 'd'];
/**
 * Someone who reads older messages: scrolled, away from the end, and not the author of any
 * message. Cases that expect a move with this view show that the change itself is strong enough,
 * for example a new highlight.
 */
const reader = { isNearEnd: false, isMoved: true, isPaging: false, isOwn: () => false };
/**
 * Someone at the end who hasn't scrolled. One case sets `isMoved` back to true and still expects
 * the "new messages" line, so scrolling up and returning doesn't cancel the landing. With
 * `reader`, who is away from the end, the landing is dropped.
 */
const atEnd = { ...reader, isNearEnd: true, isMoved: false };
/**
 * The expected result for a row: its ID and a distance of 48.
 */
const row = (id: string) => ({ id, below: 48 });

// `place` is `unknown` because the results have different shapes: `end`, an object or null.
it.each<[what: string, before: Partial<ScrolledChat>, now: Partial<ScrolledChat>, view: typeof reader, place: unknown]>(
  [
    ['it stays when a message arrives while the user reads older ones', {}, { messageIds: more }, reader, null],
    ['it follows a new message if the user is at the end', {}, { messageIds: more }, atEnd, 'end'],
    [
      'it goes to a message that the user has written',
      {},
      { messageIds: more },
      { ...reader, isOwn: () => true },
      'end',
    ],
    [
      'it stays when a sent message gets its ID',
      {},
      { messageIds: ['a', 'b', 'd'] },
      { ...reader, isOwn: () => true },
      null,
    ],
    [
      'it stays when older messages are loaded',
      {},
      { messageIds: ['x', ...more], messageIdInView: 'x' },
      { ...atEnd, isPaging: true },
      null,
    ],
    ['it goes to a highlighted message', {}, { highlightMessageId: 'a' }, reader, row('a')],
    [
      'it goes to a highlighted message that was not loaded before',
      { highlightMessageId: 'd' },
      { highlightMessageId: 'd', messageIds: more },
      reader,
      row('d'),
    ],
    [
      'it goes to a message that is highlighted again',
      { highlightMessageId: 'a' },
      { highlightMessageId: 'a', highlightedAt: 5 },
      reader,
      row('a'),
    ],
    [
      'it stays if the message was already highlighted',
      { highlightMessageId: 'a' },
      { highlightMessageId: 'a' },
      reader,
      null,
    ],
    ['it goes to the end when the newest page was requested', { messageIdInView: 'a' }, {}, reader, 'end'],
    [
      'it goes to the "new messages" line when a chat is opened',
      {},
      { landOnAnchorPending: true, newMessagesLineId: 'b' },
      atEnd,
      row('new-messages-line'),
    ],
    [
      'it goes to the "new messages" line even if the user has scrolled up and back before it was loaded',
      {},
      { landOnAnchorPending: true, newMessagesLineId: 'b' },
      { ...atEnd, isMoved: true },
      row('new-messages-line'),
    ],
    [
      'it goes to the first loaded new message if there are too many to load at once',
      {},
      { landOnAnchorPending: true, newMessagesLineId: 'b', newMessagesAbove: 900 },
      atEnd,
      row('b'),
    ],
    ['it goes to the end when a chat without new messages is opened', {}, { landOnAnchorPending: true }, atEnd, 'end'],
    ['it stays if the user has scrolled since the chat was opened', {}, { landOnAnchorPending: true }, reader, null],
    [
      'it stays while the messages of an opened chat are being loaded',
      {},
      { landOnAnchorPending: true, isDirty: true },
      atEnd,
      null,
    ],
    ['it stays when the chat is loaded again', { isDirty: true, messageIdInView: 'a' }, {}, reader, null],
    ['it stays when missed messages are loaded', {}, { messageIds: more, catchUpLandedAt: 5 }, reader, null],
  ],
)('when a chat changes, the list scrolls to the right position: %s', (_what, before, now, view, place) => {
  // `toEqual` compares the content, as `row` creates a new object for each case. A field that is
  // set in `before` alone returns to its base value: `messageIdInView` goes from `a` to `c`, which
  // moves the list to the end unless the chat was also reloaded.
  expect(positionAfter({ ...chat, ...before }, { ...chat, ...now }, view)).toEqual(place);
});
