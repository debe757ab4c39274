// @vitest-environment jsdom

import { expect, it } from 'vitest';
import { DAY_MS, MINUTE_MS } from '../../../common/durations';
import type { Message } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { applyReadTicks } from './applyReadTicks';
import { followRange, growRange, shrinkRange } from './drawnRange';
import { followKeys, noRows } from './loadedRows';
import { foldKeyOf } from './memberUpdates';
import { memberUpdatesLabel } from './memberUpdatesLabel';
import { messageListLines, withWholeRuns } from './messageListLines';
import { newestReceiptOf } from './newestReceiptOf';
import { newMessagesLineOf } from './newMessagesLineOf';

/**
 * Month 4 is May, because months count from 0. Starting at noon leaves room within the day: the
 * 241 minutes added in a later test end at 16:01 UTC.
 */
const NOON = Date.UTC(2024, 4, 6, 12);

/**
 * Creates one message for each letter. The letter is the author's name, except that "m" is a notice about members and
 * "x" a deleted message. A number after the letter is the day.
 */
function listOf(text: string) {
  const marks = text.split(' ');
  const messages = new Map<string, Message>();
  const keys = marks.map((mark, index) => {
    // "a1" gives kind "a" and day "1", while a bare "a" gives day "0".
    const [kind = '', day = '0'] = [mark[0], mark.slice(1) || '0'];
    const isNotice = kind === 'm';
    // The digit in an ID is the position and not the day, so "a a1" creates a0 and a1. The
    // position is also added to the time in milliseconds, which keeps the messages in order within
    // a day.
    const message = aMessage({
      id: `${kind}${index}`,
      serverId: index + 1,
      userId: isNotice ? null : kind.charCodeAt(0),
      message: 'Text',
      isSystemMsg: isNotice,
      systemKind: isNotice ? 'org_synced' : null,
      isDeleted: kind === 'x',
      createdAt: NOON + Number(day) * DAY_MS + index,
    });
    messages.set(message.id, message);
    return message.id;
  });
  // A missing key is looked up as an empty string, which no message has as its ID, so the result
  // is undefined.
  return { keys, messageOf: (key?: string) => messages.get(key ?? ''), messages };
}

/**
 * Returns the rendered list as text: "–" is a date, "!" the "new messages" line, and "[2]" a line of two combined
 * notices. "(a" begins consecutive messages of an author, and "a)" ends them.
 */
function drawn(text: string, { newLine = '', open = '', first = 0 } = {}) {
  const { keys, messageOf } = listOf(text);
  // Without `open`, the set holds only "fold:", which matches no combined line, so all of them
  // stay closed.
  const openFolds = new Set([foldKeyOf(open)]);
  const list = { keys, messageOf, newMessagesLineId: newLine, openFolds, timeZone: 'UTC' };
  // The range can grow upwards here. In "a m m m b" with `first` 2, the start moves from 2 to 0,
  // which is why a0 is in the expected text.
  const lines = messageListLines(list, withWholeRuns(list, { first, end: keys.length }));
  return lines
    .map((line) => {
      if (line.kind === 'date') return '–';
      if (line.kind === 'new') return '!';
      if (line.kind === 'fold') return `[${line.fold.count}]`;
      if (line.kind === 'notice') return line.key;
      return `${line.startsRun ? '(' : ''}${line.key}${line.endsRun ? ')' : ''}`;
    })
    .join(' ');
}

// A hidden message doesn't interrupt notices: in "a m x m m a" the combined line covers four keys
// but counts 3. A closed combined line gets no date of its own, so in "a m1 m1 a1" the date of the
// new day appears only above a3. The "new messages" line splits notices into two groups, but it
// doesn't end the consecutive messages of an author: "(a0 ! a1)" stays one run.
it.each<[text: string, lines: string, options?: Parameters<typeof drawn>[1]]>([
  ['a a b', '– (a0 a1) (b2)'],
  ['a a1', '– (a0) – (a1)'],
  ['a x a', '– (a0 a2)'],
  ['a a b', '– (a0 ! a1) (b2)', { newLine: 'a1' }],
  ['a m x m m a', '– (a0) [3] (a5)'],
  ['a m1 m1 a1', '– (a0) [2] – (a3)'],
  ['a m a', '– (a0) m1 (a2)'],
  ['a m m a', '– (a0) [2] m1 m2 (a3)', { open: 'm1' }],
  ['a m m m m', '– (a0) [2] ! [2]', { newLine: 'm3' }],
  // In these cases, only the end of the list is rendered. The result must be the same as when the whole list is
  // rendered.
  ['a a a1 a1', 'a3)', { first: 3 }],
  ['a m m m b', '– (a0) [3] (b4)', { first: 2 }],
])('renders the messages "%s" as "%s"', (text, lines, options) => {
  expect(drawn(text, options)).toBe(lines);
});

it('shows the time again when an author continues after a pause', () => {
  // The gaps are 4, 236 and 1 minutes. Only the second reaches the limit of 5 minutes, and m0
  // shows its time because it starts the run.
  const messages = [0, 4, 240, 241].map((minute) =>
    aMessage({ id: `m${minute}`, userId: 7, createdAt: NOON + minute * MINUTE_MS }),
  );
  const list = {
    keys: messages.map(({ id }) => id),
    messageOf: (key?: string) => messages.find(({ id }) => id === key),
    newMessagesLineId: '',
    openFolds: new Set<string>(),
    timeZone: 'UTC',
  };
  const lines = messageListLines(list, { first: 0, end: 4 });
  expect(lines.filter((line) => line.kind === 'message' && line.showsTime).map(({ key }) => key)).toEqual([
    'm0',
    'm240',
  ]);
});

it('labels a line that combines several notices with their first and last day', () => {
  // The first case is one millisecond long and gives a single date. The second crosses into the
  // next day and gives a range.
  const label = (from: number | null, to: number | null) => memberUpdatesLabel({ count: 3, from, to });
  expect(label(NOON, NOON + 1)).toBe('3 member updates · 05/06/2024');
  expect(label(NOON, NOON + DAY_MS)).toBe('3 member updates · 05/06/2024 – 05/07/2024');
});

it('puts the "new messages" line above the first unread message, which is never the user’s own', () => {
  // The keys are b0 b1 a2 x3 b4 a5 b6. Counting back skips the user's own a2 and a5 and the
  // deleted x3, so only four messages can be unread.
  const { keys, messages } = listOf('b b a x b a b');
  const unread = { messageIds: keys, messagesById: messages, currentUserId: 'a'.charCodeAt(0) };
  const lineFor = (unreadCount: number, isGrowing?: boolean) =>
    newMessagesLineOf({ ...unread, unreadCount, isGrowing })?.newMessagesLineId;
  expect([1, 2, 3, 9].map((count) => lineFor(count))).toEqual(['b6', 'b4', 'b1', 'b0']);
  // Four unread messages are all loaded, so b0 is found even while the list grows. A fifth must be
  // among the older ones, so there is no result yet.
  expect([4, 5].map((count) => lineFor(count, true))).toEqual(['b0', undefined]);
  // Of 9 unread messages 4 are loaded. The line stays at the oldest of them, and 5 are reported as
  // still above.
  expect(newMessagesLineOf({ ...unread, unreadCount: 9 })).toEqual({ newMessagesLineId: 'b0', newMessagesAbove: 5 });
});

it("marks the user's own messages as delivered or read when other people have received or read them", () => {
  const receipts = { 7: 900, 8: '12', 9: 15, 10: 'soon' };
  // The user's own entry, 900, must not count although it is the highest. Of the others, 15 is the
  // newest, and without any others the result is null.
  expect([newestReceiptOf(receipts, 7), newestReceiptOf({ 7: 5 }, 7)]).toEqual([15, null]);

  const sent = aMessage({ id: '5_1_120', serverId: 120, isDelivered: null, isSeen: false });
  const ticks = (message: Message, read: number | null, delivered: number | null) => {
    const { isDelivered, isDeliveredToDevice = false, isSeen } = applyReadTicks(message, read, delivered);
    return [isDelivered, isDeliveredToDevice, isSeen];
  };
  // Read up to 125 includes message 120, and it implies delivery even without a delivery receipt.
  expect(ticks(sent, 125, null)).toEqual([true, true, true]);
  expect(ticks(sent, null, 125)).toEqual([true, true, false]);
  // Receipts up to 119 end just before this message, so it counts as sent but not as received on a
  // device.
  expect(ticks(sent, 119, 119)).toEqual([true, false, false]);
  // Without a server ID there is nothing to compare with the receipts, so the message stays
  // unchanged.
  expect(ticks({ ...sent, id: 'pending_a', serverId: null }, 125, 125)).toEqual([null, false, false]);
  // `toBe` compares identity: two receipts with the same effect must return the same object, not
  // just an equal one.
  expect(applyReadTicks(sent, 125, null)).toBe(applyReadTicks(sent, 126, null));
});

it('keeps the same rows rendered when messages are added to the list or removed', () => {
  const keys = Array.from({ length: 100 }, (_, index) => `k${index}`);
  const after = (changed: string[], range = { first: 40, end: 100 }) => {
    // When no row is left, the fallback indexes -1 and 0 make both returned keys undefined.
    const { first, end } = followRange(range, keys, changed) ?? { first: -1, end: 0 };
    return [changed[first], changed[end - 1]];
  };
  expect(after(['older', ...keys])).toEqual(['k40', 'k99']);
  expect(after([...keys, 'new'])).toEqual(['k40', 'new']);
  expect(after(keys.toSpliced(70, 1))).toEqual(['k40', 'k99']);
  // The last row got another key. The range then ends at k98, and the row that follows is included
  // as a new one.
  expect(after(keys.with(99, 'sent'))).toEqual(['k40', 'sent']);
  // The 45 oldest messages were unloaded, and a new one has arrived.
  expect(after([...keys.slice(45), 'new'], { first: 30, end: 60 })).toEqual(['k45', 'k59']);
  expect(followRange({ first: 0, end: 9 }, keys, ['other'])).toBeNull();

  // All rows have the same content and so the same estimated height, which lets the next checks
  // count in rows.
  const rows = followKeys(noRows, keys, () => aMessage({ message: 'Text' }));
  const row = rows.heights[0] as number;
  // The first step adds 8 rows and reaches 42. The space of 12 more rows is then filled one by one
  // down to 30. A height of 0 adds nothing below.
  expect(growRange(rows, { first: 50, end: 60 }, row * 20, 0)).toEqual({ first: 30, end: 60 });
  // Exactly 20 rows fit into the height above. A negative height removes none below.
  expect(shrinkRange(rows, { first: 0, end: 100 }, row * 20, -1)).toEqual({ first: 20, end: 100 });
});
