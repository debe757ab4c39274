/*
 * Checks small rules for showing messages and acting on them, from previews and links to votes,
 * the emoji picker and the menu. The tests pass literal values straight to the functions and
 * compare the complete results, so no store or page has to be set up.
 */
import { expect, it } from 'vitest';
import type { Message } from '../../server/chatAdapters/records';
import { isInAppChatLink, KLIPY_GIF_PATTERN } from '../body/linkify';
import { messageUrlTransform } from '../body/markdown/messageMarkdown';
import { canCopyMessage, canDeleteMessage } from '../menu/messageRules';
import { placeFullEmojiPicker } from '../reactions/fullEmojiPicker';
import { feedbackOffer, feedbackReactionChanges, feedbackVote, ownFeedbackReactions } from '../row/answerFeedback';
import { messageSnippet, parseReceiptTime } from './messageText';

// The limit is 140 characters, including the ellipsis. The second text has 142, so it is cut after
// the 139 letters, and the space before the ellipsis is dropped. In the last case there is no
// text, so the attachment's trimmed name is used.
it.each([
  ['x'.repeat(140), 'x'.repeat(140)],
  [`${'x'.repeat(139)} yz`, `${'x'.repeat(139)}…`],
  ['a &amp; b<br>@5', 'a & b @Ann'],
  ['', 'plan.pdf'],
])('shortens the message %j to a one-line preview', (message, snippet) => {
  const mentionTags = { 5: { id: '5', mentionName: 'Ann', mentionUserName: '5' } };
  expect(messageSnippet({ message, mentionTags, attachment: { id: 1, name: ' plan.pdf ' } })).toBe(snippet);
});

it('reads the time at which somebody confirmed a message, in any format', () => {
  // Numbers and numeric strings count as milliseconds, even with spaces around them. A zero means
  // that there is no time, just like an empty value.
  const times = [null, '', '0', ' 1700000000000 ', 5, '2024-01-01T00:00:00Z', 'never'];
  expect(times.map(parseReceiptTime)).toEqual([null, null, null, 1_700_000_000_000, 5, 1_704_067_200_000, null]);
});

it("opens links to the company's own pages in the app, except for calls and screen sharing", () => {
  const domain = 'acme.example.com';
  // A path is excluded by its whole first segment: "/ds/4?x" opens elsewhere, but "/dsx" only
  // begins with the same letters and stays in the app.
  const paths = ['/apps/x', '/msc/4', '/ds', '/ds/4?x', '/dsx'];
  expect(paths.map((path) => isInAppChatLink(`https://${domain}${path}`, domain))).toEqual([
    true,
    false,
    false,
    false,
    true,
  ]);
  // The host decides. The company's domain in the path of another host has no effect.
  expect(isInAppChatLink(`https://evil.example/${domain}`, domain)).toBe(false);
});

it('accepts only safe URLs and the app’s own kinds of links', () => {
  const kept = ['mention:5', 'channel:12', 'detected:phone:%2B1', '/users/5', 'https://a.example'];
  const refused = ['channel:x', 'javascript:alert(1)', 'detected:other:1', 'file:///etc', 'data:text/html,x'];
  // Keeps only the addresses that were changed, so a failure names exactly those.
  expect(kept.filter((address) => messageUrlTransform(address) !== address)).toEqual([]);
  expect(refused.map(messageUrlTransform)).toEqual(refused.map(() => ''));
});

it('recognises only GIFs from the supported GIF service', () => {
  const addresses = ['https://static.klipy.com/a.gif?x=1', 'https://klipy.com/A.GIF', 'https://a.klipy.com/a.gif'];
  expect(addresses.map((address) => KLIPY_GIF_PATTERN.test(address))).toEqual([true, true, false]);
});

it('counts a thumb of any skin tone as a vote on an AI answer', () => {
  // The reaction contains the user's ID as a number, but the ID passed in is a string. Both must
  // match.
  const own = ownFeedbackReactions([{ key: '👍🏽', user_ids: [7] }], '7');
  expect([own, feedbackVote(own), feedbackVote({ up: '👍', down: '👎' })]).toEqual([
    { up: '👍🏽', down: null },
    'up',
    'down',
  ]);
  // Voting the same way again takes the vote back. The emoji to remove must have the skin tone
  // that was used, not the plain thumb.
  expect(feedbackReactionChanges(own, 'up')).toEqual([{ emoji: '👍🏽', action: 'remove' }]);
  expect(feedbackReactionChanges(own, 'down')).toEqual([
    { emoji: '👍🏽', action: 'remove' },
    { emoji: '👎', action: 'add' },
  ]);
  const terms = { keys: { up: null, down: null }, canAdd: true, quickReactions: ['👍'], acceptAnyEmoji: false };
  expect(feedbackOffer(terms)).toEqual({ up: true, down: false });
  // A vote that was already given stays on offer even when no reactions may be added.
  expect(feedbackOffer({ ...terms, canAdd: false, keys: own })).toEqual({ up: true, down: false });
});

it('places the emoji picker inside the window', () => {
  const viewport = { width: 1000, height: 800, top: 36 };
  const place = (top: number, right: number, height = 800) =>
    placeFullEmojiPicker({ top, bottom: top + 30, right }, { ...viewport, height });
  // The first picker opens 8 pixels below the button (130 + 8). The second has no room below 730,
  // so it opens above the button. In the third, the window is too low for either, so it starts 8
  // pixels below the upper limit (36 + 8).
  expect([place(100, 900), place(700, 100), place(200, 995, 400)]).toEqual([
    { top: 138, left: 548 },
    { top: 257, left: 8 },
    { top: 44, left: 640 },
  ]);
});

it('lets the user copy only visible texts, and delete only sent messages that they have the right to delete', () => {
  const message = { message: 'hello', attachment: {}, attachments: [], msgType: 'U' } as unknown as Message;
  expect(canCopyMessage(message, { bodyHidden: false })).toBe(true);
  expect(canCopyMessage(message, { bodyHidden: true })).toBe(false);
  expect(canCopyMessage({ ...message, msgType: 'S', msgSubType: 'UFO' }, { bodyHidden: false })).toBe(false);
  // The third argument tells whether the message is the user's own, so the same rights give
  // opposite results below.
  const mayDeleteOwn = { canDeleteSelfMessage: true, canDeleteOtherMessage: false };
  expect(canDeleteMessage({ serverId: 5 }, mayDeleteOwn, true)).toBe(true);
  expect(canDeleteMessage({ serverId: 5 }, mayDeleteOwn, false)).toBe(false);
  expect(canDeleteMessage({ serverId: null }, { canDeleteOtherMessage: true }, true)).toBe(false);
});
