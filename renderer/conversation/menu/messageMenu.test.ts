/*
 * Checks how flags become menu entries and when a message may be edited. The editing cases start
 * from a message that its author may edit and change a field or two under a fixed clock, so a
 * refusal comes from the changed fields.
 */
import { expect, it, vi } from 'vitest';
import { messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import type { Message } from '../../server/chatAdapters/records';
import { buildMessageMenu, type MenuFlags } from './buildMessageMenu';
import { canEditMessage } from './canEditMessage';

/**
 * Reduces a menu to its action names, with `-` for entries that aren't items, so order and
 * grouping can be compared as one list.
 */
const actions = (flags: MenuFlags) =>
  buildMessageMenu(flags).map((entry) => (entry.type === 'item' ? entry.action : '-'));

it("a message's menu contains only possible actions, with a separator between groups", () => {
  // `canReply` is set too, but the expected list has no separate reply entry beside
  // `reply_in_thread`. `saved` turns `save` into `unsave`.
  const flags = { canReplyInThread: true, canReply: true, canSave: true, saved: true, canPin: true, canDelete: true };
  expect(actions(flags)).toEqual(['reply_in_thread', '-', 'unsave', 'pin', '-', 'delete']);
  expect(buildMessageMenu({ canDelete: true })).toEqual([
    { type: 'item', action: 'delete', labelKey: 'delete_message', danger: true },
  ]);
  expect(buildMessageMenu({})).toEqual([]);
});

it("disables the download entry of a message's menu while files are being downloaded", () => {
  expect(buildMessageMenu({ isDownloading: true, canDownload: true, downloadAll: true })).toEqual([
    { type: 'item', action: 'download_attachment', labelKey: 'download_all_word', disabled: true },
  ]);
});

it('lets the user choose when a reminder is due', () => {
  // The last entry has no preset, so its action is listed instead.
  const [remind] = buildMessageMenu({ canRemind: true });
  expect(remind?.type === 'item' && remind.submenu?.map(({ preset, action }) => preset ?? action)).toEqual([
    'in_20_minutes',
    'in_1_hour',
    'in_3_hours',
    'tomorrow_9am',
    'next_monday_9am',
    'remind_custom',
  ]);
});

const now = Date.parse('2024-05-01T12:00:00Z');
/**
 * At 899 seconds old the message may still be edited, while the case with 901 seconds is refused.
 */
const message = {
  userId: 7,
  message: 'hello',
  msgType: 'U',
  msgSubType: null,
  createdAt: now - 899_000,
  isImportant: false,
  isReadReceipt: false,
} as Message;

it.each<[boolean, Partial<Message>]>([
  [true, {}],
  [true, { msgSubType: 'UFO' }],
  [false, { msgSubType: 'UFO', msgType: 'S' }],
  [false, { createdAt: now - 901_000 }],
  [false, { userId: 8 }],
  [false, { message: '' }],
  [false, { msgSubType: 'GIF' }],
  [false, { message: 'https://acme.example.com/msc/4' }],
  [false, { forwardedFrom: {} as Message['forwardedFrom'] }],
  [false, { isImportant: true }],
])('canEditMessage returns %s for a message with %o', (mayEdit, changes) => {
  // Only `Date` is faked, which makes the ages exact and leaves real timers running.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  const terms = { allowEditChatMessages: true, currentUser: { id: 7 }, regExps: messagePatternsOf('acme.example.com') };
  expect(canEditMessage({ ...message, ...changes }, terms)).toBe(mayEdit);
  // A restricted user is refused in each case, even where `mayEdit` is true.
  expect(canEditMessage({ ...message, ...changes }, { ...terms, currentUser: { id: 7, isRestricted: true } })).toBe(
    false,
  );
  vi.useRealTimers();
});
