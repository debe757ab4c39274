// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type RootState, store } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import { processorTime } from '../../foundation/testing/processorTime';
import type { Person } from '../../server/chatAdapters/records';
import { selectMemberNamer } from './selectMemberNamer';
import {
  selectAiStream,
  selectAiTypingName,
  selectDeliveredReceipts,
  selectReadReceipts,
  selectRealtimeUnavailable,
  selectTypingUserIds,
} from './tarnisRealtimeSelectors';
import { tarnisRealtimeSliceActions as actions, tarnisRealtimeReducer } from './tarnisRealtimeSlice';
import { ensureTypingSweep, stopTypingSweep } from './typingSweep';

const state = () => store.getState();
const slice = () => state().tarnisRealtime;

// All tests share one store, so each starts from a reset one. The clock starts at 1,000,000 ms and
// moves only when a test advances it.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  store.dispatch(actions.reset());
});
// The sweep's interval was created with the fake timers, so it is cleared while they are still
// installed. If it stayed in the module's variable, the next `ensureTypingSweep` would start no
// timer.
afterEach(() => {
  stopTypingSweep();
  vi.useRealTimers();
});

describe('storing the last message that each user has read', () => {
  // The third case needs a comparison by value, because as text '1000' sorts before '125'. In the
  // fourth, the held ID isn't a number, so there is no order to compare and the newer event wins.
  // In the last, an event without a message ID changes nothing.
  it.each([
    [125, 120, 125],
    ['125', 120, '125'],
    ['125', '1000', '1000'],
    ['draft', 120, 120],
    [125, undefined, 125],
  ])(
    'when a user has read message %j and then message %j, stores %j as the last read message',
    (held, next, expected) => {
      for (const lastReadMessageId of [held, next]) {
        store.dispatch(actions.readReceiptUpdated({ roomId: 4, userId: 8, lastReadMessageId }));
      }
      // The receipt was stored under the number 4 and is read with the string '4', so both must
      // lead to the same entry. Room 41 begins with the same digit but must stay empty, and so
      // must the separate table of delivered messages.
      expect(selectReadReceipts(state(), '4')).toEqual({ 8: expected });
      expect(selectReadReceipts(state(), 41)).toEqual({});
      expect(selectDeliveredReceipts(state(), 4)).toEqual({});
    },
  );

  it('changing one room does not copy the data of other rooms', () => {
    store.dispatch(actions.readReceiptUpdated({ roomId: 40, userId: 8, lastReadMessageId: 1 }));
    const before = selectReadReceipts(state(), 40);
    store.dispatch(actions.readReceiptUpdated({ roomId: 401, userId: 8, lastReadMessageId: 1 }));
    store.dispatch(actions.readReceiptUpdated({ roomId: 4, userId: 8, lastReadMessageId: 1 }));
    // `toBe` compares the object itself, so this fails if the update of room 401 or 4 has rebuilt
    // the receipts of room 40, even with equal content.
    expect(selectReadReceipts(state(), 40)).toBe(before);
  });

  it('stores the last delivered message as fast with thousands of rooms as with few', () => {
    vi.useRealTimers();
    // The first 5000 updates create the rooms and aren't measured. The next 5000 go to rooms that
    // already exist: with 5000 rooms, index 5000 is room 40,000 again, which holds message 0.
    // Message IDs only rise, so each measured update really stores something and none is skipped
    // as old.
    const costWith = (rooms: number) => {
      const receipt = (index: number) =>
        actions.deliveryReceiptUpdated({
          roomId: 40_000 + (index % rooms) * 7,
          userId: 8,
          lastDeliveredMessageId: index,
        });
      let current = tarnisRealtimeReducer(undefined, actions.reset());
      for (let index = 0; index < 5000; index++) current = tarnisRealtimeReducer(current, receipt(index));
      return processorTime(() => {
        for (let index = 5000; index < 10_000; index++) current = tarnisRealtimeReducer(current, receipt(index));
      });
    };
    // Fails if a table of all rooms is copied, because that takes more than a hundred times as long.
    expect(costWith(5000)).toBeLessThan(10 * costWith(50));
  });
});

// The IDs come as '5' in `id`, as 5 in `user_id` and as 5 in `id`. They count as one member only
// because they are compared as strings. If the second event had added another entry, the list
// would have grown, and the removal must leave only member 6.
it('lists each online member once, even if two events report them', () => {
  store.dispatch(actions.presenceSnapshot({ roomId: 4, members: [{ id: '5', info: {} }] }));
  store.dispatch(actions.presenceMemberAdded({ roomId: '4', member: { user_id: 5 } }));
  store.dispatch(actions.presenceMemberAdded({ roomId: '4', member: { id: 6 } }));
  store.dispatch(actions.presenceMemberRemoved({ roomId: 4, member: { id: 5 } }));
  expect(slice().presenceByRoom[4]).toEqual([{ id: 6 }]);
});

it('a reset of the store forgets the joined presence channels, but not how many are allowed', () => {
  // Joining room 1 again moves it behind room 2 instead of adding it twice, so room 2 is now the
  // first that would be left.
  for (const roomId of [1, 2, 1]) store.dispatch(actions.trackRoomSub({ roomId, cap: 60 }));
  expect(slice().subscribedRooms).toEqual({ ids: ['2', '1'], cap: 60 });
  store.dispatch(actions.reset());
  expect(slice().subscribedRooms).toEqual({ ids: [], cap: 60 });
  store.dispatch(actions.connectionStateChanged(''));
  expect(slice().connectionState).toBe('disconnected');
});

// The second 'connecting' follows 'unavailable' and still counts as lost. The first follows a
// reset and the third follows 'connected', so neither does.
it('an unavailable connection counts as unavailable until the client is connected again', () => {
  const isLost = ['connecting', 'unavailable', 'connecting', 'connected', 'connecting'].map((state) => {
    store.dispatch(actions.connectionStateChanged(state));
    return selectRealtimeUnavailable(store.getState());
  });
  expect(isLost).toEqual([false, true, true, false, false]);
});

describe('showing a response of Ask AI while it is being written', () => {
  const piece = (seq: number, delta: string, clientMessageId = 'a') =>
    store.dispatch(actions.aiStreamChanged({ roomId: 4, clientMessageId, seq, delta }));

  // Pieces are numbered from 1. A stream that begins with piece 2 has no text to show yet.
  it('shows a response of Ask AI only up to the first missing piece', () => {
    piece(2, 'late');
    expect(selectAiStream(state(), 4)).toBeNull();
    // Pieces 1 and 2 are joined. Piece 4 leaves a gap, which marks the stream as broken, and piece
    // 3 is no longer added although it arrives afterwards.
    for (const [seq, delta] of [
      [1, 'Good '],
      [2, 'morning'],
      [4, '!'],
      [3, ', Ann'],
    ] as const)
      piece(seq, delta);
    // This ends response 'b', so the stream of response 'a' must stay unfinished.
    store.dispatch(actions.aiStreamChanged({ roomId: 4, clientMessageId: 'b', done: true }));
    expect(selectAiStream(state(), 4)).toMatchObject({
      text: 'Good morning',
      broken: true,
      done: false,
      name: 'Ask AI',
    });
    // The first piece of another response replaces the broken stream. From then on, a `clear` for
    // 'a' has no effect, whereas an error without a message ID removes the stream that is shown.
    piece(1, 'Next', 'b');
    expect(selectAiStream(state(), 4)).toMatchObject({ text: 'Next', broken: false });
    store.dispatch(actions.aiStreamChanged({ roomId: 4, clientMessageId: 'a', clear: true }));
    expect(selectAiStream(state(), 4)?.text).toBe('Next');
    store.dispatch(actions.aiStreamChanged({ roomId: 4, error: true }));
    expect(selectAiStream(state(), 4)).toBeNull();
  });

  it('removes the typing indicator of Ask AI after 90 seconds if no event ends it', () => {
    store.dispatch(actions.aiTypingChanged({ roomId: 4, userId: 2, typing: true, name: 'Helper' }));
    // Neither the end of typing for another user nor one without a user ID may remove the
    // indicator of user 2.
    store.dispatch(actions.aiTypingChanged({ roomId: 4, userId: 3, typing: false }));
    store.dispatch(actions.aiTypingChanged({ roomId: 4, typing: false }));
    // At exactly 90,000 ms the name is still shown, and one millisecond later it is gone. No sweep
    // runs in this test, so the selector itself must hide the entry.
    vi.advanceTimersByTime(90_000);
    expect(selectAiTypingName(state(), 4)).toBe('Helper');
    vi.advanceTimersByTime(1);
    expect(selectAiTypingName(state(), 4)).toBeNull();
  });
});

describe('typing indicators', () => {
  const type = (userId: number | string) => store.dispatch(actions.typingChanged({ roomId: 4, userId, name: 'Ben' }));

  it('shows for four seconds that somebody is typing', () => {
    // The second call must not start another timer. `stopTypingSweep` would clear only one of
    // them, and the timer count at the end wouldn't be 0.
    store.dispatch(ensureTypingSweep());
    store.dispatch(ensureTypingSweep());
    for (const user of [10, 9]) type(user);
    expect(selectTypingUserIds(state(), 4)).toEqual([9, 10]);
    const shown = selectTypingUserIds(state(), 4);
    // Typing again renews the time of user 9 but not the list, so the selector must return the
    // same array.
    type(9);
    expect(selectTypingUserIds(state(), 4)).toBe(shown);
    // The sweep runs at 2000 ms and 4000 ms. At the second run both entries are 4000 ms old, which
    // is no longer within the window. Both tables become empty, and the sweep stops its own timer.
    vi.advanceTimersByTime(4000);
    expect(slice().typingByRoom).toEqual({});
    expect(slice().typingNamesByRoom).toEqual({});
    expect(vi.getTimerCount()).toBe(0);
  });

  it('never shows the user as typing to themselves', () => {
    type(7);
    // Only a copy of the state gets the user ID, so the sign-in data in the store stays unchanged
    // for other tests.
    expect(selectTypingUserIds({ ...state(), auth: { ...state().auth, currentUserId: 7 } }, 4)).toEqual([]);
  });
});

describe('the name shown for a person', () => {
  // 'ann  Ray' has a small letter and two spaces, and must still count as having the same first
  // name as 'Ann Lee'.
  const people = { 1: { name: 'Ann Lee' }, 2: { name: 'ann  Ray' }, 3: { name: 'Ben Fox' }, 4: { name: 'Cher' } };
  const withPeople = (people: object): RootState => ({
    ...state(),
    peopleData: { ...state().peopleData, peopleById: Table.of(people as Record<string, Person>) },
  });

  it('shows only the first name of a person if nobody else in the room has the same first name', () => {
    // Room 5 has the members 1 and 3, so Ann Lee is its only Ann. No members are stored for room
    // 6, so there everybody in `people` counts.
    store.dispatch(actions.roomMembersReceived({ roomId: 5, userIds: [1, 3] }));
    const inRoom = selectMemberNamer(withPeople(people), 5);
    const anywhere = selectMemberNamer(withPeople(people), 6);
    expect(inRoom(1, ' Ann Lee ')).toBe('Ann');
    // Person 2 isn't a member of room 5, but the room has another Ann, so the full name is needed.
    expect(inRoom(2, 'Ann Ray')).toBe('Ann Ray');
    expect(anywhere(1, 'Ann Lee')).toBe('Ann Lee');
    expect(anywhere(3, 'Ben Fox')).toBe('Ben');
    // Without an ID, this Ben can't be recognized as person 3 and counts as a second Ben. Nobody
    // else is called Dan, so the first name is enough there.
    expect(anywhere(null, 'Ben Fox')).toBe('Ben Fox');
    expect(anywhere(null, 'Dan Orr')).toBe('Dan');
    expect(anywhere(4, 'Cher')).toBe('Cher');
  });

  it('selectMemberNamer returns the same function until a name changes', () => {
    vi.advanceTimersByTime(5000);
    const before = selectMemberNamer(withPeople(people), 6);
    // The person's record is a new object, but only the online state differs, so the function must
    // stay the same.
    expect(selectMemberNamer(withPeople({ ...people, 1: { name: 'Ann Lee', onlineState: '1_IDLE' } }), 6)).toBe(before);
    vi.advanceTimersByTime(5000);
    // Once person 1 is called Eve, Ann Ray is the only Ann left and her first name is enough.
    expect(selectMemberNamer(withPeople({ ...people, 1: { name: 'Eve Lee' } }), 6)(2, 'Ann Ray')).toBe('Ann');
  });
});
