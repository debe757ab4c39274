// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import type { RootState } from '../../foundation/store/store';
import { store } from '../../foundation/store/store';
import { searchHitDate } from './searchHitDate';
import { messageRows } from './searchRows';

it('a search result for a thread opens at the matching reply, and results without a message or room ID are left out', () => {
  // ID 1 is the hit itself and is skipped. Of the other three, the limit of two keeps 2 and 3.
  const lines = [{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }];
  const found = messageRows(
    store.getState() as RootState,
    [
      { id: 1, room_id: 9, room_name: 'news', kind: 'thread', thread_root_id: '1', matching_messages: lines },
      { id: 6, room_id: 9, thread_root_id: 1, joined: false },
      { id: 'x', room_id: 9 },
      { id: 7 },
    ],
    false,
  );
  // The first row opens at reply 2, not at its own ID 1. The second has a root ID but isn't of the
  // kind `thread`, so its root is null.
  expect(found.map(({ messageId, threadRootId, notJoined }) => [messageId, threadRootId, notJoined])).toEqual([
    [2, 1, false],
    [6, null, true],
  ]);
  expect(found[0]).toMatchObject({ roomName: 'news', matchingLines: [{ key: '9-1-2' }, { key: '9-1-3' }] });
});

// Whole calendar days count, not hours: March 12 is six days back and gets a weekday, while March
// 11 is seven days back and gets a date.
it.each([
  ['2026-03-18T09:05:00Z', /^9:05/],
  ['2026-03-17T23:59:00Z', /^Yesterday$/],
  ['2026-03-12T00:10:00Z', /^Thu$/],
  ['2026-03-11T23:50:00Z', /^Mar 11$/],
  ['2019-12-31T12:00:00Z', /^Dec 31, 2019$/],
  ['soon', /^$/],
  [null, /^$/],
])('a search result shows a short date for a message from %s', (time, shown) => {
  // Fixes the zone, because it decides where a day begins.
  vi.stubEnv('TZ', 'UTC');
  vi.setSystemTime('2026-03-18T12:00:00Z');
  expect(searchHitDate(time)).toMatch(shown);
  vi.useRealTimers();
});
