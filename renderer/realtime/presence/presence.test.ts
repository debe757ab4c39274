/*
 * Checks which presence channels are joined and left, how long an input keeps the user active, and
 * which message texts count as mentions. The real thunks run against a minimal state and a
 * hand-made `dispatch`, while spies on `tarnisPusher` keep the joined rooms in the set `joined`.
 * Tests change `chats`, the connection state, the activity or the fake clock, and then look at
 * that set. The activity tracker keeps its state between tests, so `beforeEach` must reset it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { inUseSeconds, markActivity, resetActivity, setScreenLocked } from './activityTracker';
import { mentionsMe, mentionsMeDirectly } from './mentionsMe';
import {
  presenceActivityResumed,
  presenceConnectionChanged,
  stopPresenceSubscriptions,
  syncPresenceSubscriptions,
} from './presenceSubscriptions';

const joined = new Set<string>();
let tracked: unknown[];
let chats: Record<string, { teamId: number | null; lastMsgCreatedAt?: number }>;

const getState = () =>
  ({ chats: { byId: Table.of(chats) }, navigation: { selectedChatId: 'open' } }) as unknown as RootState;
/**
 * Runs a thunk with this same function, so nested thunks work too, and records plain actions in
 * `tracked`. It returns nothing, so the result of a thunk is lost.
 */
const dispatch = ((action: unknown) => {
  if (typeof action === 'function') (action as AppThunk)(dispatch as never, getState, undefined);
  else tracked.push(action);
}) as (action: unknown) => void;
const connection = (state: string) => dispatch(presenceConnectionChanged(state));

beforeEach(() => {
  // The clock must start more than five minutes after zero. `resetActivity` sets the last input to
  // 0, which would otherwise count as recent.
  vi.useFakeTimers({ now: 10_000_000 });
  tracked = [];
  joined.clear();
  resetActivity();
  dispatch(stopPresenceSubscriptions());
  // Room 1 has the latest message (time 1000) and room 80 the oldest (921).
  chats = Object.fromEntries(
    Array.from({ length: 80 }, (_, index) => [`G${index}`, { teamId: index + 1, lastMsgCreatedAt: 1000 - index }]),
  );
  // Room 80 is also the open room, so recency alone would not keep it.
  chats.open = { teamId: 80 };
  vi.spyOn(tarnisPusher, 'subscribePresence').mockImplementation((room) => {
    joined.add(String(room));
    return null;
  });
  vi.spyOn(tarnisPusher, 'unsubscribePresence').mockImplementation((room) => void joined.delete(String(room)));
  // Returns a copy, so leaving rooms while looping over the list doesn't change that list.
  vi.spyOn(tarnisPusher, 'getPresenceRoomIds').mockImplementation(() => [...joined]);
  vi.spyOn(tarnisPusher, 'getPresenceUnavailableRoomIds').mockReturnValue(['2']);
  // Set before each test, because one test changes it to false and the spies are not restored.
  vi.spyOn(tarnisPusher, 'signsOffInBatches').mockReturnValue(true);
});
afterEach(() => {
  vi.useRealTimers();
});

describe('joining and leaving presence channels', () => {
  it('joins the presence channels of the 60 rooms with the latest messages, and leaves all others except the open room’s', () => {
    for (const room of ['80', '79', '1']) joined.add(room);
    // Room 70 now has two chats, with the times 931 and 5000. The later one must count, which
    // lifts the room into the latest 60. The chat without a room must be skipped.
    Object.assign(chats, { twice: { teamId: 70, lastMsgCreatedAt: 5000 }, none: { teamId: null } });
    dispatch(syncPresenceSubscriptions());
    expect(joined).toContain('80');
    expect(joined).toContain('70');
    expect(joined).not.toContain('79');
    // The open room and 59 of the latest 60 rooms. Room 2 is missing, because the push service refuses its channel.
    expect(joined.size).toBe(60);
    expect(tracked.at(-1)).toMatchObject({ payload: { roomId: '70', cap: 60 } });
  });

  it('joins the presence channels one after the other if each needs its own authorization request', () => {
    vi.mocked(tarnisPusher.signsOffInBatches).mockReturnValue(false);
    dispatch(syncPresenceSubscriptions());
    expect(joined.size).toBe(1);
    // The first channel was joined at once, so 57 steps of 50 ms make 58. One more step gives 59:
    // rooms 1 to 60 without room 2.
    vi.advanceTimersByTime(57 * 50);
    expect(joined.size).toBe(58);
    vi.advanceTimersByTime(50);
    expect(joined.size).toBe(59);
  });

  it('stays in the presence channels when the connection is lost while the user is active', () => {
    connection('connected');
    dispatch(syncPresenceSubscriptions());
    // An input one minute ago is within the five-minute window, so the user is still active when
    // the connection drops.
    markActivity(Date.now() - MINUTE_MS);
    connection('connecting');
    expect(joined.size).toBe(59);
  });

  it.each([
    ['after half a minute', () => vi.advanceTimersByTime(30_000)],
    ['at the first input', () => markActivity() && dispatch(presenceActivityResumed())],
  ])(
    'leaves the presence channels when the connection is lost while the user is inactive, and joins them again %s',
    (_when, comeBack) => {
      connection('connected');
      dispatch(syncPresenceSubscriptions());
      markActivity(Date.now() - 6 * MINUTE_MS);
      connection('connecting');
      expect(joined.size).toBe(0);
      connection('connected');
      dispatch(syncPresenceSubscriptions());
      // Stops just short of half a minute. The timer case then adds 30 seconds, while the input
      // case adds no time at all.
      vi.advanceTimersByTime(29_000);
      expect(joined.size).toBe(0);
      comeBack();
      expect(joined.size).toBe(60);
    },
  );

  it('after a lost connection, joins no presence channels until the screen is unlocked', () => {
    connection('connected');
    // No input has been recorded since the reset, so the user is inactive at this moment.
    connection('unavailable');
    setScreenLocked(true);
    connection('connected');
    vi.advanceTimersByTime(60 * MINUTE_MS);
    expect(joined.size).toBe(0);
    setScreenLocked(false);
    dispatch(presenceActivityResumed());
    expect(joined.size).toBe(60);
  });
});

it('counts the user as active for five minutes after an input', () => {
  expect(markActivity()).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(inUseSeconds()).toBe(299);
  expect(markActivity()).toBe(false);
  setScreenLocked(true);
  expect(inUseSeconds()).toBe(0);
  // Returns false because of the lock, but still stores the time of the input. The five minutes
  // below are counted from here.
  expect(markActivity()).toBe(false);
  setScreenLocked(false);
  vi.advanceTimersByTime(5 * MINUTE_MS);
  expect(inUseSeconds()).toBe(0);
});

describe('the mentions in a message', () => {
  // IDs are compared as numbers, so "007" matches 7. The closing bracket is part of the search, so
  // 7 doesn't match 70. An empty ID is unknown, so a mention of any person counts.
  it.each([
    ['hello @here', 7, true],
    ['@HERE!', 7, true],
    ['write to ann@here.example', 7, false],
    ['@here-after', 7, false],
    ['@channels', 7, false],
    ['docs/@channel', 7, false],
    ['[@Night](group:3)', 7, true],
    ['[@Ann](mention:7) look', '007', true],
    ['[@Ben](mention:70)', 7, false],
    ['[@Ben](mention:70)', '', true],
    [null, 7, false],
  ])('the text %j mentions the user %j: %j', (body, userId, expected) => {
    expect(mentionsMe(body, userId)).toBe(expected);
  });

  it('a mention of a group or of everybody is not a direct mention of the user', () => {
    expect(mentionsMeDirectly('[@Ann](mention:7)', '007')).toBe(true);
    // Unlike in `mentionsMe`, an unknown ID never matches here.
    expect(mentionsMeDirectly('[@Ann](mention:7) @here', null)).toBe(false);
    expect(mentionsMeDirectly('[@Night](group:7) @here', 7)).toBe(false);
  });
});
