/*
 * Checks `placeAfter` with a table of changes to an open chat. Each case describes the chat before
 * and after a change and how the user is viewing it, and names the expected place: the end, an
 * element, or null when the view must stay.
 */
import { expect, it } from 'vitest';
import { aChat } from '../../server/chatAdapters/testRecords';
import { placeAfter, type ScrolledChat, toScrolledChat } from './scrollPlaces';

/**
 * The fields that choose between the branches of `placeAfter` are set here, so the cases don't
 * depend on the defaults of `aChat`. With no overrides, the last message is in view and no landing
 * is pending.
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
 * With `d` appended, `newLastKey` returns `d`.
 */
const more = ['a', 'b', 'c', 'd'];
/**
 * Someone who has scrolled away from the end. A new message from another person gives null for
 * this view.
 */
const reader = { isNearEnd: false, isMoved: true, isPaging: false, isOwn: () => false };
/**
 * `isMoved` is false here because a pending landing is given up as soon as it is true.
 */
const atEnd = { ...reader, isNearEnd: true, isMoved: false };
/**
 * 48 is the value of `LANDING_GAP`, which isn't exported.
 */
const row = (id: string) => ({ id, below: 48 });

// When a sent message gets its ID, `c` becomes `d` but the length stays 3. `newLastKey` therefore
// returns null, and the view stays although `isOwn` is true.
it.each<[what: string, before: Partial<ScrolledChat>, now: Partial<ScrolledChat>, view: typeof reader, place: unknown]>(
  [
    ['a new message leaves a reader alone', {}, { messageIds: more }, reader, null],
    ['a new message at the end is followed', {}, { messageIds: more }, atEnd, 'end'],
    ['an own message is always shown', {}, { messageIds: more }, { ...reader, isOwn: () => true }, 'end'],
    ['a sent message gets its id', {}, { messageIds: ['a', 'b', 'd'] }, { ...reader, isOwn: () => true }, null],
    [
      'older messages come in above',
      {},
      { messageIds: ['x', ...more], messageIdInView: 'x' },
      { ...atEnd, isPaging: true },
      null,
    ],
    ['a message is pointed out', {}, { highlightMessageId: 'a' }, reader, row('a')],
    [
      'it is loaded only then',
      { highlightMessageId: 'd' },
      { highlightMessageId: 'd', messageIds: more },
      reader,
      row('d'),
    ],
    [
      'it is asked for once more',
      { highlightMessageId: 'a' },
      { highlightMessageId: 'a', highlightedAt: 5 },
      reader,
      row('a'),
    ],
    ['it was shown already', { highlightMessageId: 'a' }, { highlightMessageId: 'a' }, reader, null],
    ['the newest page was asked for', { messageIdInView: 'a' }, {}, reader, 'end'],
    [
      'the chat opens at its new messages',
      {},
      { landOnAnchorPending: true, newMessagesLineId: 'b' },
      atEnd,
      row('new-messages-line'),
    ],
    [
      'more of them are to be loaded than at once',
      {},
      { landOnAnchorPending: true, newMessagesLineId: 'b', newMessagesAbove: 900 },
      atEnd,
      row('b'),
    ],
    ['there are none', {}, { landOnAnchorPending: true }, atEnd, 'end'],
    ['the person has gone on meanwhile', {}, { landOnAnchorPending: true }, reader, null],
    ['its messages are still to come', {}, { landOnAnchorPending: true, isDirty: true }, atEnd, null],
    ['a reload leaves the person where they left off', { isDirty: true, messageIdInView: 'a' }, {}, reader, null],
    ['messages were missed', {}, { messageIds: more, catchUpLandedAt: 5 }, reader, null],
  ],
)('after a change, the view goes to the right place: %s', (_what, before, now, view, place) => {
  // Both overrides are laid over the same chat, so a field that is set in `before` alone changes
  // back to its base value: `messageIdInView` goes from `a` to `c`, which is the last message and
  // gives `end`.
  expect(placeAfter({ ...chat, ...before }, { ...chat, ...now }, view)).toEqual(place);
});
