// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { fakeServer } from '../../server/chatService/testRequests';
import { commonActions } from '../../server/connectivity/commonActions';
import { failingChanged } from '../../server/connectivity/commonSlice';
import { transactions } from '../../server/transactions';
import { onRealtime } from '../featureHooks';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { createTestPushService } from '../pusher/testPushService';
import { selectReadReceipts } from '../state/tarnisRealtimeSelectors';
import { TarnisRealtimeActions as actions } from '../TarnisRealtimeActions';
import { chatSettingsToConf } from './chatConfig';
import { openRoom } from './openRoom';
import { resyncOpenRoomAfterReconnect } from './resync';

/**
 * All tests share the app's one store, so state carries over from test to test unless it is reset.
 */
const { dispatch, getState } = store;
/**
 * The async variant also lets promises settle between timers, which is needed because requests and
 * retries alternate here.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const pusher = { key: 'key', cluster: 'eu', business_id: 3 };
let service: ReturnType<typeof createTestPushService>;

beforeEach(() => {
  // Installed before the teardown and the sign-in, so that no timer of the session is created on
  // the real clock.
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  localStorage.clear();
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  service = createTestPushService();
  // Ends whatever session an earlier test left in the shared store, before the new user is signed
  // in.
  dispatch(actions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});
afterEach(() => {
  // Runs while the fake clock is still installed, so that timers cleared by the teardown are
  // looked up on the clock that created them.
  dispatch(actions.teardown());
  vi.useRealTimers();
});

describe('the tenant’s chat settings', () => {
  it.each([
    [undefined, { AllowFileUploads: true, NoteToSelfEnabled: false }],
    [
      { file_uploads_enabled: false, max_attachment_size_mb: 5 },
      { AllowFileUploads: false, MaxAttachmentSizeMb: 5 },
    ],
    [{ direct_messages_enabled: false }, { AllowPrivateChats: false }],
  ])('converts the tenant’s settings, or uses defaults for missing ones: %j', (settings, conf) => {
    // `toMatchObject` compares just the listed fields, so each row states only what its settings
    // influence.
    expect(chatSettingsToConf(settings)).toMatchObject(conf);
  });

  it('ignores an invalid size limit, and allows direct messages again only with restoreDmDefault', () => {
    // The limit is the string `'5'`, not a number, so the field must be absent. The next two
    // checks separate an absent field from null, which lifts an earlier ban.
    expect(chatSettingsToConf({ max_attachment_size_mb: '5' })).not.toHaveProperty('MaxAttachmentSizeMb');
    expect(chatSettingsToConf({})).not.toHaveProperty('AllowPrivateChats');
    expect(chatSettingsToConf({}, { restoreDmDefault: true }).AllowPrivateChats).toBeNull();
  });

  it('applies changed settings immediately, but loads the whole configuration only once after several changes', async () => {
    // This configuration says nothing about file uploads, so after the reload their default, true,
    // applies.
    const sent = fakeServer({ body: { chat_settings: { typing_indicators: false } } });
    // Sends two changes in a row, the last of which forbids uploads. Each must take effect before
    // any time passes.
    for (const allowed of [true, false]) {
      dispatch(actions.chatSettingsUpdated({ chat_settings: { file_uploads_enabled: allowed } }));
      expect(getState().auth.conf.AllowFileUploads).toBe(allowed);
    }
    // The reload happens at a random moment within 30 seconds, so a minute is enough for any
    // random value.
    await pass(60_000);
    expect(sent.map(({ line }) => line)).toEqual(['GET /config']);
    // Uploads are allowed again, although the last event forbade them, because the loaded
    // configuration replaces the values from the events.
    expect(getState().auth.conf).toMatchObject({ AllowFileUploads: true, TypingIndicatorEnabled: false });
  });
});

describe('starting the realtime layer', () => {
  const auth = { auth: 'key:signature' };

  it('after the sign-in, applies the chat configuration and subscribes the inbox channel', async () => {
    // The second entry has an empty emoji and must not appear in the result.
    const reactions = [{ emoji: '🥾', label: 'Hike', icon_url: '/hike.png' }, { emoji: '' }];
    const ask_ai_account = { id: 12, name: '' };
    // The configuration is requested first. The response after it authorizes the channels.
    fakeServer({ body: { pusher, reactions, ask_ai_account } }, { body: auth });
    await dispatch(actions.bootstrap());
    await pass(1000);
    // `toEqual` also checks the order: the inbox is subscribed before the business settings.
    expect(service.subscriptions).toEqual(['private-user-inbox-7-business-3', 'private-business-3-chat-settings']);
    expect(getState().auth.conf).toMatchObject({
      reactionsConfig: [{ key: '🥾', label: 'Hike', icon_url: '/hike.png' }],
      reactionIcons: { '🥾': '/hike.png' },
    });
    // The account was sent with an empty name, so the person gets the name `Ask AI`.
    expect(getState().peopleData.peopleById.get(12)).toMatchObject({ name: 'Ask AI', hasDefaultImage: true });
  });

  it('for a user without chat, only connects to the push service', async () => {
    const sent = fakeServer({ body: auth });
    // A chat section of null means that the user has no chat, so the push settings are taken from
    // `realtime` instead of a chat configuration request.
    dispatch(bootstrapLoaded({ apps: { chat: null }, realtime: { pusher } } as never));
    const { conf } = getState().auth;
    await dispatch(actions.bootstrap());
    // Long enough to reveal delayed requests too, such as those of a heartbeat that was started by
    // mistake.
    await pass(100_000);
    expect(service.addresses).toHaveLength(1);
    expect([service.subscriptions, sent]).toEqual([[], []]);
    // `toBe` compares the object itself, so this also fails if the configuration was replaced by
    // an equal one.
    expect(getState().auth.conf).toBe(conf);
  });

  it('uses the stored business ID if the server sends none', async () => {
    // Uses the alternative name `pusher_key` and has no business ID, so the ID must come from
    // `CommunityId`. With 4 stored, the channel name ends in `business-4`.
    fakeServer({ body: { pusher: { pusher_key: 'key' } } }, { body: auth });
    dispatch(authSliceActions.configSuccess({ conf: { CommunityId: 4 } }));
    await dispatch(actions.bootstrap());
    await pass(1000);
    expect(service.subscriptions).toContain('private-user-inbox-7-business-4');
  });

  it('repeats the request for the chat configuration until it succeeds', async () => {
    // Two failures come before the configuration, so one retry alone is not enough.
    fakeServer({ status: 500, body: { error: 'down' } }, { status: 500 }, { body: { pusher } }, { body: auth });
    await dispatch(actions.bootstrap());
    // Without a configuration there is no push key yet, so no connection may have been attempted.
    expect(service.addresses).toEqual([]);
    // Both waits, after the first and the second failure, must fit into these four seconds.
    await pass(4000);
    expect(service.subscriptions).toContain('private-user-inbox-7-business-3');
  });

  it('after hours of failed requests, still tries to load the chat configuration every few minutes', async () => {
    fakeServer({ status: 502, body: {} });
    await dispatch(actions.bootstrap());
    // Two hours of failures, so that the wait between attempts has grown as far as it can.
    await pass(7_200_000);
    fakeServer({ body: { pusher } }, { body: auth });
    // One second more than five minutes. The test fails if the wait can grow beyond that.
    await pass(301_000);
    expect(service.subscriptions).toContain('private-user-inbox-7-business-3');
  });
});

it('after a long outage of the server, subscribes all channels without a delay', async () => {
  fakeServer({ body: { pusher } }, { body: { auth: 'key:signature' } });
  await dispatch(actions.bootstrap());
  await pass(2000);
  // The server is reported down before the connection drops, and the room is opened while both are
  // gone. Its channel therefore has to be subscribed for the first time after the outage.
  dispatch(commonActions.setServerDown());
  service.drop();
  dispatch(openRoom(5));
  // More than three minutes of failed attempts, so that long retry waits would show up in the
  // check below.
  await pass(200_000);
  // Forgets the subscriptions made before the outage, so that the check sees only the new ones.
  service.subscriptions.length = 0;
  dispatch(commonActions.setServerUP());
  // Half a second leaves no room for a long retry wait: the end of the outage itself must trigger
  // the subscriptions.
  await pass(500);
  expect(service.subscriptions).toEqual(
    expect.arrayContaining(['private-user-inbox-7-business-3', 'private-business-3-chat-settings', 'private-room-5']),
  );
});

it('after an outage in which the push connection was not lost, receives the events of a room opened meanwhile', async () => {
  fakeServer({ body: { pusher } }, { body: { auth: 'key:signature' } });
  await dispatch(actions.bootstrap());
  await pass(2000);
  // The second outage follows soon after the first one.
  for (const room of [5, 6]) {
    // The requests fail while the push connection stays up. The room's channel can't be
    // authorized, and no reconnect will come to repeat the attempt.
    fakeServer({ status: 502, body: {} });
    dispatch(failingChanged({ isFailing: true }));
    dispatch(openRoom(room));
    await pass(1000);
    fakeServer({ body: { auth: 'key:signature' } });
    // This report is the signal to retry. The room must be subscribed within the next second, also
    // in the second round, when the previous outage has only just ended.
    dispatch(failingChanged({ isFailing: false }));
    await pass(1000);
    expect(service.subscriptions).toContain(`private-room-${room}`);
  }
});

it('if the server keeps refusing a channel, requests it less and less often after many short outages', async () => {
  fakeServer({ body: { pusher } }, { body: { auth: 'key:signature' } });
  await dispatch(actions.bootstrap());
  await pass(2000);
  // From here on the server refuses every request, including the authorization of the room's
  // channel.
  const sent = fakeServer({ status: 403, body: {} });
  dispatch(openRoom(5));
  // 180 outages of 10 seconds each cover half an hour. A request after every outage would add up
  // to about 180, so the limit of 20 shows that the waits continue to grow across outages.
  for (let outage = 0; outage < 180; outage++) {
    for (const isFailing of [true, false]) dispatch(failingChanged({ isFailing }));
    await pass(10_000);
  }
  // Counts only the requests whose body names the room's channel. `JSON.stringify` returns
  // undefined for a missing body, hence the `?.`.
  expect(sent.filter(({ body }) => JSON.stringify(body)?.includes('private-room-5')).length).toBeLessThan(20);
});

it('reconnects as soon as the server can be reached again, instead of waiting for the next attempt', async () => {
  fakeServer({ body: { pusher } }, { body: { auth: 'key:signature' } });
  await dispatch(actions.bootstrap());
  await pass(2000);
  // The spy still calls the real method; it only counts the calls.
  const wake = vi.spyOn(tarnisPusher, 'wake');
  // Two different signals are tested one after the other: the browser going online again and the
  // server being reported up. Each must wake the connection once, without any time passing.
  dispatch(navigationSliceActions.setOnlineStatus(false));
  dispatch(navigationSliceActions.setOnlineStatus(true));
  dispatch(commonActions.setServerDown());
  dispatch(commonActions.setServerUP());
  expect(wake).toHaveBeenCalledTimes(2);
  // The first response reports an outage, and the second one its end.
  fakeServer({ status: 502 }, { body: {} });
  // Sends two ordinary requests, so that the outage and its end are detected from the responses
  // alone and not reported by the test.
  for (const _response of ['failed', 'there']) await transactions.getRequest('/api/v1/x', 't');
  await pass(1000);
  expect(wake).toHaveBeenCalledTimes(3);
});

it('notices the end of an outage and reconnects, even if the page sends no other requests', async () => {
  fakeServer({ body: { pusher } }, { body: { auth: 'key:signature' } });
  await dispatch(actions.bootstrap());
  await pass(2000);
  // Ties the HTTP server to the same switch as the push service, so that both fail and recover
  // together.
  vi.stubGlobal('fetch', async () => new Response('', { status: service.isReachable ? 200 : 502 }));
  service.isReachable = false;
  service.drop();
  await pass(5000);
  // After five seconds the client must still be trying, which confirms that the outage was real
  // before the recovery is tested.
  expect(tarnisPusher.getConnectionState()).toBe('connecting');
  service.isReachable = true;
  // No request is sent by the test, so the page has to discover the recovery by itself within four
  // seconds.
  await pass(4000);
  expect(tarnisPusher.getConnectionState()).toBe('connected');
});

it('for a user without chat, a reconnect updates only the features outside the chat', async () => {
  dispatch(bootstrapLoaded({ apps: { chat: null }, realtime: { pusher } } as never));
  const [chats, apps] = [vi.fn(), vi.fn()];
  // `onRealtime` returns a function that removes the handler. One mock serves both chat hooks, so
  // a call of either would be counted.
  const leaves = [onRealtime('roomListStale', chats), onRealtime('othersStale', chats), onRealtime('appsStale', apps)];
  await dispatch(actions.bootstrap());
  await pass(2000);
  // Calls made during the start don't count; the test is about the reconnect.
  apps.mockClear();
  service.drop();
  await pass(5000);
  // Removes the handlers before the check, so that they don't stay registered for later tests if
  // it fails.
  for (const leave of leaves) leave();
  expect([chats.mock.calls.length, apps.mock.calls.length]).toEqual([0, 1]);
});

describe('opening a room', () => {
  // Three different cases: Ann is the signed-in user, Ben has no last read message and a name in
  // two parts with extra spaces, and user 9 has a read message but no name.
  const members = [
    { id: 1, user_id: 7, user: { id: 7, name: 'Ann Lee' }, last_read_message_id: 9 },
    { id: 2, user_id: 8, user: { id: 8, first_name: ' Ben ', last_name: 'Fox', email: 'b@acme.example' } },
    { id: 3, user_id: 9, user: {}, last_read_message_id: 5 },
  ];

  it('when the user opens a room, loads its members, but not again within five minutes', async () => {
    // The first response is an empty list, which doesn't count as loaded. The second opening
    // therefore asks again, and the third finds the members already loaded, which makes two
    // requests for three openings.
    const sent = fakeServer({ body: [] }, { body: members });
    for (let times = 0; times < 3; times += 1) {
      dispatch(openRoom(5));
      await pass(10);
    }
    expect(sent.map(({ line }) => line)).toEqual(['GET /rooms/5/members', 'GET /rooms/5/members']);
    expect(getState().tarnisRealtime.membersByRoom[5]).toEqual(['7', '8', '9']);
    // Ann's own entry is left out because she is the current user, and Ben's because he has read
    // nothing. That leaves user 9 with message 5.
    expect(selectReadReceipts(getState(), 5)).toEqual({ 9: 5 });
    // The name is put together from ` Ben ` and `Fox` after trimming.
    expect(getState().peopleData.peopleById.get(8)).toMatchObject({ name: 'Ben Fox', mention: 'b@acme.example' });
    // A person without any name or email is not added, so that no nameless entry gets into the
    // store.
    expect(getState().peopleData.peopleById.has(9)).toBe(false);
    // The members were loaded at 10 ms and the clock now moves from 30 to 300,030 ms. The last
    // load is 300,020 ms old, just past the limit of 300,000, so opening the room sends a third
    // request.
    await pass(300_000);
    dispatch(openRoom(5));
    expect(sent).toHaveLength(3);
  });

  it('loads the members of an open room again after a lost connection', async () => {
    fakeServer({ body: members });
    dispatch(addChats({ G5: aChat() }));
    dispatch(navigationSliceActions.selectChat('G5'));
    dispatch(openRoom(5));
    await pass(10);
    // All members have now read up to message 11, so the new receipts can be told from the old
    // ones.
    fakeServer({ body: members.map((member) => ({ ...member, last_read_message_id: 11 })) });
    // The first load is only milliseconds old. The resync has to forget its time, or the
    // five-minute limit would suppress this request.
    dispatch(actions.resyncChatsAfterReconnect());
    await pass(10);
    expect(selectReadReceipts(getState(), 5)).toEqual({ 8: 11, 9: 11 });
  });

  it('after a lost connection, repeats failed requests for the room’s members and the settings until they succeed', async () => {
    dispatch(addChats({ G5: aChat() }));
    dispatch(navigationSliceActions.selectChat('G5'));
    fakeServer({ status: 502, body: {} });
    dispatch(actions.resyncChatsAfterReconnect());
    await pass(10);
    // Replaces the failing server after the first attempts, so `sent` contains only the repeated
    // requests.
    const sent = fakeServer({ body: members });
    await pass(10_000);
    // Sorted before the comparison, because every load is repeated by its own timer and their
    // order is not part of the requirement.
    expect(sent.map(({ line }) => line).toSorted()).toEqual([
      'GET /config',
      'GET /reminders?include_delivered=today',
      'GET /rooms/5/members',
    ]);
    expect(selectReadReceipts(getState(), 5)).toEqual({ 9: 5 });
  });

  it('does not repeat the request for a room’s members if the server refuses it', async () => {
    dispatch(addChats({ G5: aChat() }));
    dispatch(navigationSliceActions.selectChat('G5'));
    // A refusal counts as a final answer, unlike the 502 in the test before, so no retry may be
    // scheduled.
    const sent = fakeServer({ status: 403, body: { error: { code: 'forbidden' } } });
    dispatch(actions.resyncChatsAfterReconnect());
    await pass(600_000);
    // Ten minutes later there are still just three requests, one for each of the loads that the
    // previous test lists.
    expect(sent).toHaveLength(3);
  });

  it('when too many rooms are open, leaves the presence channels of those opened first, but never of the selected room', () => {
    fakeServer({ body: members });
    dispatch(addChats({ G1: aChat({ id: 'G1', teamId: 1 }) }));
    dispatch(navigationSliceActions.selectChat('G1'));
    // Five rooms may remain. Opening room 6 exceeds that by one; room 1 is the oldest but is
    // selected, so room 2 is left. Opening room 7 removes room 3 in the same way.
    for (const room of [1, 2, 3, 4, 5, 6, 7]) dispatch(openRoom(room));
    expect(getState().tarnisRealtime.subscribedRooms.ids).toEqual(['1', '4', '5', '6', '7']);
  });

  it('code that can’t import the realtime layer can open and close a room through `lateBound`', () => {
    const opened = () => getState().tarnisRealtime.subscribedRooms.ids;
    fakeServer({ body: members });
    dispatch(lateBound.getTarnisRealtimeActions().openRoom(5));
    // Rooms are tracked synchronously while `openRoom` is dispatched, so no time has to pass
    // before the check.
    expect(opened()).toEqual(['5']);
    dispatch(lateBound.getTarnisRealtimeActions().closeRoom(5));
    expect(opened()).toEqual([]);
  });
});

it('if the open room must be loaded again while it is being loaded, loads it once more afterwards', async () => {
  // Each load takes 100 ms, so all four calls below fall into the first one.
  const read = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 100)));
  const leave = onRealtime('openRoomStale', read);
  dispatch(addChats({ G5: aChat() }));
  dispatch(navigationSliceActions.selectChat('G5'));
  // The first call starts loading. The other three arrive during that load and are merged into a
  // single repetition, which makes two loads instead of four.
  for (let times = 0; times < 4; times += 1) dispatch(resyncOpenRoomAfterReconnect());
  expect(read).toHaveBeenCalledTimes(1);
  // Enough time for both loads, and for a third one if it were started by mistake.
  await pass(1000);
  leave();
  expect(read).toHaveBeenCalledTimes(2);
});

it('after a lost connection, repeats a failed request, but not one that the server has refused', async () => {
  fakeServer({ body: [] });
  let failures = 0;
  let refusals = 0;
  const others = vi.fn();
  // Three handlers with different fates: the first fails twice and then succeeds, the second is
  // refused, and the third succeeds at once. Each is repeated on its own, so one failure must not
  // cause the others to run again.
  const leaves = [
    onRealtime('othersStale', () => {
      failures += 1;
      if (failures < 3) throw new Error('no answer');
    }),
    onRealtime('othersStale', () => {
      refusals += 1;
      // A plain object with a status is enough to be recognized as a refusal; it need not be an
      // `Error`.
      throw { status: 403 };
    }),
    onRealtime('roomListStale', () => others()),
  ];
  dispatch(actions.resyncChatsAfterReconnect());
  // Leaves time for the two waits of the first handler, and for unwanted repetitions of the other
  // two to show up.
  await pass(60_000);
  for (const leave of leaves) leave();
  // The first handler ran three times, two failures and one success. The refused and the
  // successful one ran once each.
  expect([failures, refusals, others.mock.calls.length]).toEqual([3, 1, 1]);
});
