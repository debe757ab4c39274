// @vitest-environment jsdom

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { chatViewsActions } from '../../chats/views/chatViewsSlice';
import { store } from '../../foundation/store/store';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { setLocalPref } from '../../preferences/localPref';
import { aChat } from '../../server/chatAdapters/testRecords';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { startTestSession, type TestSession } from '../rooms/testSession';
import { tarnisRealtimeSliceActions } from '../state/tarnisRealtimeSlice';
import { startIdleWatcher } from './idleWatcher';
import { startPresenceHeartbeat } from './presenceHeartbeat';
import { queueDeliveredAck } from './queueDeliveredAck';
import { updatePeopleData } from './updatePeopleData';

/**
 * Both the name under which the test session lists heartbeat requests and the key of their canned
 * response in `session.responses`.
 */
const BEAT = 'POST /presence/heartbeat';
const { dispatch } = store;

let session: TestSession;
const person = (id: number) => store.getState().peopleData.peopleById.get(id);
const stateOf = (id: number) => person(id)?.onlineState;
/**
 * Writes do-not-disturb straight to the record of user 7, the signed-in user. This bypasses
 * `updatePeopleData`, and with it the call of `syncSelfDnd` there.
 */
const setDnd = (isDnd: boolean) =>
  dispatch({ type: 'PEOPLE_UPDATE_PEOPLE', data: { id: 7, customStatusData: { isDoNotDisturb: isDnd } } });
const move = () => document.dispatchEvent(new MouseEvent('mousemove'));
/**
 * The states sent in all heartbeats so far, so `at(-1)` is the latest one.
 */
const beats = () => session.requests(BEAT).map(({ state }) => state);
/**
 * What the page itself has sent to other members. The user is in rooms 5 and 6, so one change of
 * state appears here twice.
 */
const told = () => session.service.clientEvents.filter(({ event }) => event === 'client-presence-state');
const toldStates = () => told().map(({ data }) => data.state);

// The people must be in the store before the page joins the channels, because `setPersonPresence`
// only saves a pending presence for someone unknown. The member lists must also be set before,
// since the join delivers them.
beforeEach(async () => {
  session = await startTestSession();
  for (const [id, name] of [
    [7, 'Ann'],
    [8, 'Ben'],
    [9, 'Cem'],
  ] as const) {
    dispatch(addUpdatePeopleData({ id, name }));
  }
  // Ben shares two rooms with the user and Cem only one. This lets the tests tell leaving one room
  // from leaving the last one.
  session.service.setMembers('presence-room-5', [8, 9]);
  session.service.setMembers('presence-room-6', [8]);
  tarnisPusher.subscribePresence(5);
  tarnisPusher.subscribePresence(6);
  await session.pass(100);
});
// After the sign-out, no timer may be left, whichever features a test has started. The count must
// be taken before the real timers return, because it covers fake timers only.
afterEach(async () => {
  session.signOut();
  await session.pass(1000);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

describe('the user’s own presence', () => {
  /** Starts the presence features as the realtime layer does after the sign-in and after an outage. */
  const start = () => {
    // The user's own record needs its state from here, because `otherIds` leaves the user out of
    // the presence events.
    dispatch(updatePeopleData({ id: 7, presence_id: 3 }));
    dispatch(startIdleWatcher());
    dispatch(startPresenceHeartbeat());
  };
  beforeEach(start);

  it('reports the user as idle after six minutes without input, until the next input', async () => {
    // The input after four minutes must restart the count: one millisecond before minute ten the
    // user is still online. The idle heartbeat then can't come from the interval, which fires
    // every 90 seconds, at 540 and next at 630 seconds, but this check takes place at about 601.
    await session.pass(4 * MINUTE_MS);
    move();
    await session.pass(6 * MINUTE_MS - 1);
    expect(stateOf(7)).toBe('0_ONLINE');
    await session.pass(1000);
    expect([stateOf(7), beats().at(-1), toldStates()]).toEqual(['1_IDLE', 'idle', ['idle', 'idle']]);
    expect(session.requests(BEAT).at(-1)).toMatchObject({ in_use_for: 0, device: expect.any(String) });
    move();
    await session.pass(1000);
    expect([stateOf(7), beats().at(-1), toldStates().at(-1)]).toEqual(['0_ONLINE', 'online', 'active']);
    expect(session.requests(BEAT).at(-1)?.in_use_for).toBe(300);
  });

  it('reports the user as idle as soon as the screen is locked, and as active at the first input after unlocking', async () => {
    await session.pass(5000);
    // Neither a mouse movement reported while the screen is locked nor the unlocking itself may
    // make the user active. Only the movement after the unlocking does.
    session.tellPage('screenlock', true);
    session.tellPage('mousemoving');
    session.tellPage('screenlock', false);
    // Runs what is already due without moving the clock forward.
    await session.pass(0);
    expect([stateOf(7), beats().at(-1)]).toEqual(['1_IDLE', 'idle']);
    session.tellPage('mousemoving');
    expect(stateOf(7)).toBe('0_ONLINE');
  });

  it('if another device reports the user as idle, but they are active on this one, reports them as active again', async () => {
    // The event names the user's own ID, as if it came from their other device. The answer goes
    // only to the channel on which it arrived, here room 6 and not room 5.
    const calledIdle = { user_id: 7, state: 'idle' };
    session.service.emit('presence-room-6', 'client-presence-state', calledIdle);
    await session.pass(1);
    expect(told().map(({ channel, data }) => [channel, data.state])).toEqual([['presence-room-6', 'active']]);
    await session.pass(7 * MINUTE_MS);
    // Counted after the seven minutes, because the page has by then reported the user as idle on
    // its own. With the user really idle here, the second event must add no answer.
    const count = told().length;
    session.service.emit('presence-room-6', 'client-presence-state', calledIdle);
    await session.pass(1);
    expect(told()).toHaveLength(count);
  });

  it('reports only after do-not-disturb that the user has become idle or active again', async () => {
    setDnd(true);
    // Ten minutes exceed the idle limit of six, so without do-not-disturb the user would be idle
    // by now.
    await session.pass(10 * MINUTE_MS);
    expect([stateOf(7), toldStates()]).toEqual(['0_ONLINE', []]);
    setDnd(false);
    await session.pass(MINUTE_MS);
    expect(stateOf(7)).toBe('1_IDLE');
    setDnd(true);
    // Input during do-not-disturb doesn't change the shown state at once. The change to online is
    // made up for within a minute after do-not-disturb ends.
    move();
    expect(stateOf(7)).toBe('1_IDLE');
    setDnd(false);
    await session.pass(MINUTE_MS);
    expect([stateOf(7), beats().at(-1)]).toEqual(['0_ONLINE', 'online']);
  });

  it('still shows an idle user as idle after a lost connection', async () => {
    await session.pass(6 * MINUTE_MS);
    session.service.drop();
    // If the page has left its channels, it joins them again up to 30 seconds after the reconnect,
    // which a minute covers. Two subscriptions to room 5 are then expected: the one from the setup
    // and the new one.
    await session.pass(MINUTE_MS);
    expect(session.service.subscriptions.filter((name) => name === 'presence-room-5')).toHaveLength(2);
    expect(stateOf(7)).toBe('1_IDLE');
    // The first step of `start` writes an online state to the user's record, yet the user must end
    // up idle again. The heartbeat also stays idle, because `startPresenceHeartbeat` doesn't reset
    // `selfState`.
    start();
    await session.pass(0);
    expect([stateOf(7), beats().at(-1)]).toEqual(['1_IDLE', 'idle']);
  });
});

it('logs only the first of several failed heartbeats as a warning', async () => {
  const { [BEAT]: accepted } = session.responses;
  dispatch(startPresenceHeartbeat());
  // Each round lasts exactly one heartbeat interval. The first failure is a warning and the second
  // only a debug line. The accepted beat sets `isFailing` back to false, so the last failure is a
  // warning again.
  for (const response of [undefined, undefined, accepted, undefined]) {
    session.responses[BEAT] = response;
    await session.pass(90_000);
  }
  const lines = session.logged.filter((line) => line.includes('beat failed'));
  expect(lines.map((line) => line.split(' ', 1)[0])).toEqual(['warn', 'debug', 'warn']);
});

describe('events about a colleague', () => {
  it('shows a colleague as online until they have left the presence channels of all shared rooms', () => {
    // The ID arrives as a string here but is a number in the member lists. `memberId` converts
    // both, so they match.
    const leaves = (room: number) =>
      session.service.emit(`presence-room-${room}`, 'pusher_internal:member_removed', { user_id: '8' });
    expect([stateOf(8), stateOf(9)]).toEqual(['0_ONLINE', '0_ONLINE']);
    leaves(5);
    expect(stateOf(8)).toBe('0_ONLINE');
    leaves(6);
    expect(stateOf(8)).toBe('9_OFFLINE');
  });

  it('after a lost connection, shows colleagues as offline who have gone offline in the meantime', async () => {
    dispatch(startIdleWatcher());
    session.service.drop();
    // Cem disappears from the list while the connection is down, so no removal event arrives for
    // him. Only the comparison of the old and new lists in `presenceSnapshot` can find this out.
    session.service.setMembers('presence-room-5', [8]);
    await session.pass(5000);
    expect([stateOf(8), stateOf(9)]).toEqual(['0_ONLINE', '9_OFFLINE']);
  });

  it.each([
    ['it is enabled', true, true, ["Ben's availability has changed to Idle"]],
    ['it is disabled', false, true, []],
    ['it is enabled, but the user is in do-not-disturb', true, false, []],
  ])(
    'notifies the user that a colleague has become idle only if this notification is enabled: %s',
    async (_whom, notifyPresenceNew, isFree, expected) => {
      // Collects the text of each notification through a stub, because jsdom has no
      // `Notification`.
      const bodies: string[] = [];
      vi.stubGlobal(
        'Notification',
        class {
          constructor(_title: string, { body }: { body: string }) {
            bodies.push(body);
          }
          close() {}
        },
      );
      setLocalPref({ notifyPresenceNew });
      setDnd(!isFree);
      // Cem was already idle when the page joined the channel.
      session.service.emit('presence-room-5', 'client-presence-state', { user_id: 9, state: 'idle' });
      // The page joined within the 100 ms of the setup, so slightly more than a minute has now
      // passed since then. Idle events count as news from here on.
      await session.pass(MINUTE_MS);
      // The second event finds Ben already idle and changes nothing, so one notification is
      // expected and not two.
      for (const state of ['idle', 'idle']) {
        session.service.emit('presence-room-5', 'client-presence-state', { user_id: 8, state });
      }
      expect(stateOf(8)).toBe('1_IDLE');
      await session.pass(10_000);
      expect(bodies).toEqual(expected);
    },
  );

  it('adds an unknown person to the store only if the event contains their name', () => {
    // Without a name, nothing is stored for person 10. The second event has one, and its string ID
    // becomes the number 11.
    dispatch(updatePeopleData({ id: 10, presence_id: 3 }));
    dispatch(updatePeopleData({ id: '11', userName: 'Eve', userImage: '/a?sub_type=thumbnail_preview' }));
    expect(person(10)).toBeUndefined();
    expect(person(11)).toMatchObject({ id: 11, name: 'Eve', photo: '/a?sub_type=thumbnail' });
  });
});

it('hides the unread count on the app icon in do-not-disturb', () => {
  dispatch(
    addChats({
      G1: aChat({ id: 'G1', teamId: 1, unreadCount: 2 }),
      G2: aChat({ id: 'G2', teamId: 2, unreadCount: 1 }),
    }),
  );
  dispatch(chatViewsActions.unreadThreadCountLoaded(2));
  // Each round sends two events about the user but expects one badge message, since `syncSelfDnd`
  // returns early while the do-not-disturb state is unchanged.
  for (const isDnd of [true, false]) {
    setDnd(isDnd);
    dispatch(updatePeopleData({ id: 7, presence_id: 6 }));
    dispatch(updatePeopleData({ id: 7, presence_id: 3 }));
  }
  expect(session.hostMessages.filter(([channel]) => channel === 'updateBadge')).toEqual([
    ['updateBadge', 0, false, false, 1],
    ['updateBadge', 4, false, false, 1],
  ]);
});

describe('confirming the delivery of messages', () => {
  const delivered = () =>
    session.service.clientEvents
      .filter(({ event }) => event === 'client-delivered')
      .map(({ data }) => data.last_delivered_message_id);

  it('confirms the delivery of several messages with one event, unless another member has already confirmed it', async () => {
    // The highest ID wins, not the last one queued: 11, 13, 12 gives 13. The 300 ms exceed the
    // collecting time of 250 ms.
    for (const id of [11, 13, 12]) dispatch(queueDeliveredAck(5, id));
    await session.pass(300);
    expect(delivered()).toEqual([13]);
    // Ben's receipt for 15 is a string and must be compared as a number. Message 15 is then
    // covered, as 15 >= 15, while 16 still needs a confirmation.
    const mark = { roomId: 5, userId: 8, lastDeliveredMessageId: '15' };
    dispatch(tarnisRealtimeSliceActions.deliveryReceiptUpdated(mark));
    for (const id of [15, 16]) {
      dispatch(queueDeliveredAck(5, id));
      await session.pass(300);
    }
    expect(delivered()).toEqual([13, 16]);
  });

  it('no longer confirms the delivery of messages after the sign-out', async () => {
    dispatch(queueDeliveredAck(5, 99));
    session.signOut();
    // Much longer than the collecting time, so a timer that survived the sign-out would have sent
    // the confirmation by now.
    await session.pass(1000);
    expect(delivered()).toEqual([]);
  });
});

it('shows who is typing until their message arrives', () => {
  session.service.emit('presence-room-5', 'client-typing', { user_id: 8, name: 'Ben' });
  expect(Object.keys(store.getState().tarnisRealtime.typingByRoom[5] ?? {})).toEqual(['8']);
  session.room('message:created', { id: 90, room_id: 5, user_id: 8, user_name: 'Ben', body: 'x' });
  // The room's entry must go too, not just the person's, once nobody is typing there.
  expect(store.getState().tarnisRealtime.typingByRoom).toEqual({});
});
