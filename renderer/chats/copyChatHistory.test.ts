// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { addMessages } from '../conversation/store/messageUpdates';
import { store } from '../foundation/store/store';
import { Table } from '../foundation/store/Table';
import * as clipboard from '../foundation/utils/copyToClipboard';
import * as toasts from '../foundation/utils/showToast';
import { navigationSliceActions } from '../navigation/navigationSlice';
import type { Person } from '../server/chatAdapters/records';
import { aChat, aMessage } from '../server/chatAdapters/testRecords';
import { chatHistoryText, copyChatHistory } from './copyChatHistory';
import { addChats, updateChat } from './lifecycle/chatUpdates';

// Covers the columns, continuation lines, a sender who isn't in the table, mentions, an
// attachment, an unconfirmed message and a system message in one text.
it('writes the messages of a chat in columns, with a date line before each day', () => {
  // Only person 7 is known, so the name for person 9 must come from the message itself.
  const people = Table.of<Person>({ 7: { id: 7, name: 'Ann' } as Person });
  // Noon UTC falls on the same date in nearly all time zones, so the expected date doesn't depend
  // on where the test runs.
  const day = Date.parse('2026-03-02T12:00:00Z');
  const text = chatHistoryText(
    [
      aMessage({ userId: 7, message: 'one\ntwo', createdAt: day }),
      aMessage({ userId: 9, userName: 'Long gone', message: 'x', createdAt: day }),
      aMessage({
        userId: 7,
        message: '**look** a&lt;b @8',
        mentionTags: { 8: { id: '8', mentionUserName: '8', mentionName: 'Bea' } },
        createdAt: day,
        attachment: { id: 1, name: 'a.png' },
      }),
      aMessage({ userId: 7, message: 'secret', isReadReceipt: true, markAsAcked: false, createdAt: day }),
      aMessage({ isSystemMsg: true, message: 'Ann left', createdAt: day + 86_400_000 }),
    ],
    people,
    '8',
  );
  // The first message gives two lines because of its line break, and the third gives two because
  // its file's name gets its own line.
  const [ruler, first, second, third, image, file, masked, nextRuler, system] = text.split('\n');
  expect(ruler).toMatch(/^-{47}03\/02\/2026-{47}$/);
  // "Ann" has 3 characters, so 27 blanks fill the column of 30. In the same way "Long gone", with
  // 9, gets 21.
  expect(first).toMatch(/^Ann {27}\[\d+:\d\d [AP]M\] +: {10}one$/);
  // The second line of a message starts under the first one's text, at column 55, without name or
  // time.
  expect(second).toBe(`${' '.repeat(55)}two`);
  expect(third).toMatch(/^Long gone {21}\[.*\] +: {10}x$/);
  expect(image).toMatch(/: {10}\*\*look\*\* a<b @Bea$/);
  expect(file?.trim()).toBe('a.png');
  // The reader is person 8 and the sender person 7, so the notice takes the place of the
  // unconfirmed text.
  expect(masked).toContain('Sender of the message will be notified when you read it');
  expect(nextRuler).toContain('03/03/2026');
  expect(system).toBe(`${' '.repeat(35)}[Ann left]`);
});

// The lengths lie around the column width of 30. At 29 and 31 the difference is 1, and at 30 it is
// 0, which must still give one blank.
it.each([29, 30, 31])('leaves a space between a name of %i characters and the time', (length) => {
  const message = aMessage({ userId: 9, userName: 'a'.repeat(length), createdAt: 0 });
  expect(chatHistoryText([message], Table.empty(), '8')).toContain('a [');
});

// Each row names the flag that is set, and the expected text shows whether the toast speaks of the
// whole chat or gives a count.
it.each([
  ['that is completely loaded', {}, 'conversation_copied_to_clipboard'],
  ['whose older messages are not loaded', { isTopScroll: true }, '1 messages copied'],
  ['whose newer messages are not loaded', { isBottomScroll: true }, '1 messages copied'],
])('tells the user how much was copied from a chat %s', async (_, missing, told) => {
  vi.spyOn(clipboard, 'copyToClipboard').mockResolvedValue(undefined as never);
  const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  store.dispatch(addMessages({ one: aMessage({ id: 'one' }) }));
  store.dispatch(addChats({ G5: aChat({ id: 'G5', messageIds: ['one'] }) }));
  // The values in missing come last, so they override the two flags that are switched off before
  // them.
  store.dispatch(updateChat({ id: 'G5', isTopScroll: false, isBottomScroll: false, ...missing }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  await store.dispatch(copyChatHistory());
  // The full copy passes a text key to the toast, but the partial one passes a finished text with
  // the count filled in.
  expect(showToast.mock.lastCall?.[0]).toContain(told);
});
