// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import * as notifications from '../../notifications/notifyDesktop';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat, messagePayload } from '../../server/chatAdapters/testRecords';
import { fakeServer } from '../../server/chatService/testRequests';
import { announce, onRealtime } from '../featureHooks';
import { syncSelfDnd } from '../presence/syncSelfDnd';
import { TarnisRealtimeActions as actions } from '../TarnisRealtimeActions';

const { dispatch } = store;
/**
 * Moves the fake clock and lets pending promises continue. Even `pass(0)` is useful, because the
 * code under test awaits between its steps.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Title and text of each notification. `click` clicks the last notification. */
let shown: string[];
/**
 * Holds the handler that was assigned last, so a test must call it before another notification
 * appears.
 */
let click: () => void;

/**
 * Delivers a message to room 5 through the same action as a real push event, then waits until the
 * work that needs no time is done.
 */
const arrive = async (fields: Record<string, unknown> = {}) => {
  dispatch(actions.messageCreated({ roomId: 5, message: messagePayload(fields) }));
  await pass(0);
};
/**
 * Stores the chat under the key G5, so a second call in the same test changes the chat that
 * beforeEach has added.
 */
const hold = (fields: Partial<Chat> = {}) => dispatch(addChats({ G5: aChat(fields) }));

// The store and the modules are shared by all tests, so each test starts by resetting them. The
// fixed time matters for reminders: their delivery times are compared with a clock that starts at
// 10:00 UTC.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2024-05-01T10:00:00Z') });
  localStorage.clear();
  shown = [];
  vi.stubGlobal(
    'Notification',
    class {
      /**
       * Records only the title and the body. Other options, such as the reply field, have to be
       * checked on notifyDesktop itself.
       */
      constructor(title: string, { body }: { body: string }) {
        shown.push(`${title} | ${body}`);
      }
      /**
       * The code assigns `onclick` after it has created the notification, so a setter is needed to
       * catch the handler.
       */
      set onclick(callback: () => void) {
        click = callback;
      }
      close() {}
    },
  );
  // The least that the desktop bridge must offer here: `invoke` resolves to null and `on` returns
  // a function that unsubscribes.
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  // The window starts without focus. Otherwise a selected chat could count as visible, and its
  // notifications would be held back.
  KV.isOnFocus = false;
  dispatch(actions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  // User 7 is the signed-in user in all tests. Messages with `user_id: 7` are therefore the user's
  // own, and do-not-disturb is set on person 7.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  hold();
});
afterEach(() => {
  // Runs while the fake clock is still installed, because timers that were started during the test
  // belong to it.
  dispatch(actions.teardown());
  vi.useRealTimers();
});

describe('notifications of new messages', () => {
  it.each<[string, Partial<Chat>, Record<string, unknown>, string]>([
    ['in a group, with its sender', {}, { body: '**Hi** @[Ann Lee](mention:9)' }, 'general | Ana Lima: Hi @Ann Lee'],
    ['in a group, without a known sender', {}, { user_name: null }, 'general | Good morning'],
    ['in a direct chat', { isGroupChat: false, name: 'Ana' }, {}, 'Ana | Good morning'],
    [
      'by Ask AI in a direct chat',
      { isGroupChat: false, name: 'Ana' },
      { user_name: 'Ask AI', author_is_ai: true },
      'Ana | Ask AI: Good morning',
    ],
    [
      'in a chat without a name',
      { isGroupChat: false, name: '', topic: '' },
      { user_name: null },
      'New message | Good morning',
    ],
    [
      'that is only a photo',
      {},
      { body: '', attachments: [{ id: 3, name: 'a.png' }] },
      'general | Ana Lima: Sent an attachment',
    ],
    [
      'whose text is hidden until the user opens the chat',
      {},
      { body: '', body_masked: true },
      'general | Ana Lima: Sender of the message will be notified when you read it',
    ],
    ['that is only a GIF', {}, { body: 'https://static.klipy.com/ii/a/heart.gif' }, 'general | Ana Lima: GIF'],
  ])('notifies the user of a new message %s', async (_name, fields, message, text) => {
    // Replaces the default group chat with the one of this case. Empty fields keep the default.
    hold(fields);
    await arrive(message);
    // The same message comes a second time, as it does on two push channels. The expected list has
    // one entry, so a duplicate must not cause a second notification.
    await arrive(message);
    expect(shown).toEqual([text]);
  });

  it.each([true, false])(
    'the notification of a message offers a reply only if the user is allowed to write in the chat: %s',
    async (canSendIM) => {
      // The spy still calls the real function and is needed only to read `enableReply`, which the
      // fake Notification doesn't record.
      const notify = vi.spyOn(notifications, 'notifyDesktop');
      hold({ canSendIM });
      await arrive();
      expect(notify.mock.lastCall?.[0].enableReply).toBe(canSendIM);
    },
  );

  it('when a message arrives in a room that is not in the chat list, notifies the user after the room is loaded', async () => {
    // Stands in for loading the room: the chat appears in the store 10 milliseconds after the room
    // is first heard of.
    const leave = onRealtime('unlistedRoomHeard', async () => {
      await pass(10);
      dispatch(addChats({ G8: aChat({ id: 'G8', teamId: 8, name: 'new' }) }));
    });
    const message = messagePayload({ room_id: 8 });
    // Both copies are dispatched without a wait, so they arrive while the chat is still unknown.
    // One notification must come out of the two pending copies.
    for (const _channel of [1, 2]) dispatch(actions.messageCreated({ roomId: 8, message }));
    await pass(20);
    // Removes the listener, so that it doesn't add chat G8 in later tests.
    leave();
    expect(shown).toEqual(['new | Ana Lima: Good morning']);
  });

  it('notifies the user of a message in a new room even if the first request for the room fails', async () => {
    const message = messagePayload({ room_id: 8 });
    for (const _channel of [1, 2]) dispatch(actions.messageCreated({ roomId: 8, message }));
    // Unlike in the test above, no listener adds the room. The chat appears only after 1.5
    // seconds, and the following minute leaves time for a later attempt to find it.
    await pass(1500);
    dispatch(addChats({ G8: aChat({ id: 'G8', teamId: 8, name: 'new' }) }));
    await pass(60_000);
    expect(shown).toEqual(['new | Ana Lima: Good morning']);
  });

  // The ID 77 is the `message_id` in the server's answers below, which is how an answer is matched
  // to this message.
  const mentionsEverybody = { id: 77, body: '@here lunch' };

  it.each([
    [
      'shows a notification if the server says that it concerns the user',
      [{ id: 1, message_id: 77, room_id: 5 }],
      false,
      1,
    ],
    ['shows no notification if the server says that it does not concern the user', [], false, 0],
    [
      'shows no notification if the user has opened the chat in the meantime',
      [{ id: 1, message_id: 77, room_id: 5 }],
      true,
      0,
    ],
  ])('after a message that mentions everybody, %s', async (_name, mentions, opens, count) => {
    // An empty list is an answer too: it means that the message doesn't concern the user.
    fakeServer({ body: { mentions } });
    hold({ notifyLevel: 'mentions' });
    dispatch(actions.messageCreated({ roomId: 5, message: messagePayload(mentionsEverybody) }));
    // No await separates the event from these lines, so the chat is already open when the server's
    // answer arrives. This covers the second check of visibility in askThenShow.
    KV.isOnFocus = opens;
    if (opens) dispatch(navigationSliceActions.selectChat('G5'));
    await pass(10);
    expect(shown).toHaveLength(count);
  });

  it('notifies the user of a system message after two seconds, even if its text for this user has not arrived', async () => {
    // A request that never finishes keeps the reader's own text from arriving, so only the time
    // limit of two seconds can end the wait.
    vi.stubGlobal('fetch', () => new Promise(() => {}));
    await arrive({
      is_system: true,
      system_kind: 'renamed',
      system_params: { actor: { id: 7 } },
      body: 'Ann renamed it',
    });
    // Nothing is shown at 0 milliseconds. At 2000 the notification falls back to the text in the
    // event, "Ann renamed it".
    expect(shown).toEqual([]);
    await pass(2000);
    expect(shown).toEqual(['general | Ana Lima: Ann renamed it']);
  });
});

describe('notifications of replies in threads', () => {
  // The parent 60 equals the `root_id` of the signal below. This is what connects the reply to the
  // event about its thread.
  const reply = { id: 80, in_thread: true, thread_only: true, parent_message_id: 60, body: 'Agreed' };
  const signal = () => dispatch(actions.threadsChanged({ room_id: 5, root_id: 60 }));

  // The two events have no fixed order, so both orders must lead to the same single notification.
  it.each([
    ['the reply arrives first', [arrive, signal]],
    ['the event about the thread arrives first', [signal, arrive]],
  ])(
    'a reply in a followed thread and the event about this thread cause only one notification, if %s',
    async (_name, events) => {
      fakeServer({ body: { threads: [] } });
      // Each function gets the reply, but `signal` takes no parameters and ignores it.
      for (const event of events) await event(reply);
      // Another copy of the reply, after both events were handled, must not be shown again.
      await arrive(reply);
      await pass(3000);
      expect(shown).toEqual(['general | Ana Lima: Agreed']);
      const wanted = vi.fn();
      const leave = onRealtime('messageWanted', wanted);
      // The click must ask for reply 80 itself and not for the root message 60.
      click();
      leave();
      expect(wanted).toHaveBeenCalledWith({ roomId: 5, serverId: 80 });
    },
  );

  it('when a thread changes, does not notify the user of a reply that arrived 40 seconds earlier', async () => {
    await arrive(reply);
    // After 40 seconds the reply is too old to be connected with the signal, so the change in the
    // thread must have another cause.
    await pass(40_000);
    fakeServer({ body: { threads: [] } });
    signal();
    await pass(3000);
    expect(shown).toEqual([]);
  });

  it('when the user starts to follow a thread, does not notify them of earlier replies', async () => {
    fakeServer({ body: { threads: [] } });
    await arrive({ ...reply, body: 'Earlier' });
    // The user's own reply, because user 7 is signed in. The signal that follows it must not bring
    // up "Earlier", which came before.
    await arrive({ ...reply, id: 81, user_id: 7 });
    signal();
    await pass(3000);
    expect(shown).toEqual([]);
    await arrive({ ...reply, id: 82, body: 'Not for you' });
    // Two replies but only one signal: the signal belongs to the latest reply, 83, and reply 82
    // stays silent.
    await arrive({ ...reply, id: 83, body: 'For you' });
    signal();
    await pass(500);
    expect(shown).toEqual(['general | Ana Lima: For you']);
  });

  it('notifies the user of two quick replies in the order in which they were sent', async () => {
    await arrive({ ...reply, body: 'First' });
    await arrive({ ...reply, id: 81, body: 'Second' });
    // Here each reply has its own signal, although both signals come after both replies. The
    // notifications must still follow the order First, Second.
    for (const _reply of [1, 2]) signal();
    await pass(0);
    expect(shown).toEqual(['general | Ana Lima: First', 'general | Ana Lima: Second']);
  });

  it('if the event with a reply is lost, loads the reply and notifies the user', async () => {
    // The reply exists only in the server's list of threads and never arrives as an event, so the
    // signal has to lead to a request.
    const latest = { id: 81, user_id: 8, user_name: 'Ana Lima', body: 'Late', created_at: '2024-05-01T10:00:00Z' };
    const thread = {
      root: messagePayload({ id: 60 }),
      room: { id: 5, name: 'general' },
      unread: 1,
      latest_replies: [latest],
    };
    fakeServer({ body: { threads: [thread] } });
    signal();
    await pass(2000);
    // The second signal finds the same reply 81 in the answer. It was already shown, so the list
    // still has one entry.
    signal();
    await pass(2000);
    expect(shown).toEqual(['general | Ana Lima: Late']);
  });

  it('shows only one notification for a reply that was also sent to the channel', async () => {
    fakeServer({ body: { threads: [] } });
    // With `thread_only: false` the reply is also a normal message of the channel and is notified
    // as such. The signal must recognize it as already shown.
    await arrive({ ...reply, thread_only: false });
    signal();
    await pass(3000);
    expect(shown).toEqual(['general | Ana Lima: Agreed']);
  });
});

describe('notifications of missed reminders', () => {
  // Uses one number for the reminder and its message, so "Call 2" in a result identifies reminder
  // 2. `fields` can override any of the values.
  const delivered = (id: number, delivered_at: string | null, fields = {}) => ({
    id,
    room_id: 5,
    message_id: id,
    delivered_at,
    message: { id, body: `Call ${id}` },
    ...fields,
  });
  // Returns only what this call has shown, because `splice(0)` also empties the list for the next
  // call.
  const isTold = async (...reminders: object[]) => {
    fakeServer({ body: { reminders } });
    await dispatch(announce('othersStale'));
    return shown.splice(0);
  };
  // Loads the list of shown reminders, without which none counts as missed. A list created here
  // starts at the fake time 10:00. The wait lets the storage be restored first.
  beforeEach(() => {
    dispatch(announce('chatConfigLoaded', {} as never));
    return pass(0);
  });

  it('after an outage, shows the reminders that were due in the meantime, each only once', async () => {
    const excerpt = '**Call** @[Ana Lima](mention:2)';
    dispatch(actions.reminderDue({ room_id: 5, message_id: 1, reminder_id: 1, excerpt }));
    // Moves the clock to 11:00, so that the deliveries at 10:40 and 10:50 lie in the past.
    await pass(3_600_000);
    expect(shown.splice(0)).toEqual(['general | Call @Ana Lima']);
    // Reminder 1 was shown at 10:00:00, and its delivery one second later is within the five
    // minutes allowed for differing clocks. Reminder 4 is older than the start of the list, and 5
    // was never delivered. That leaves 2 and 3, sorted by time.
    const reminders = [
      delivered(3, '2024-05-01T10:50:00Z'),
      delivered(2, '2024-05-01T10:40:00Z'),
      delivered(1, '2024-05-01T10:00:01Z'),
      delivered(4, '2024-05-01T08:00:00Z'),
      delivered(5, null),
    ];
    expect(await isTold(...reminders)).toEqual(['general | Call 2', 'general | Call 3']);
    // Both were marked as shown at 11:00, so the same answer brings up nothing new.
    expect(await isTold(...reminders)).toEqual([]);
  });

  it('after a restart, shows the reminders that were due since the sign-in, but not those of earlier days', async () => {
    // Imitates a restart. endSession drops the list in memory but also deletes the stored copy, as
    // on a sign-out, so the copy is saved before and put back after. The empty sessionStorage
    // tells a restart from a mere reload of the page.
    const startAgain = async (...reminders: object[]) => {
      sessionStorage.clear();
      const kept = localStorage.getItem('toldReminders');
      endSession();
      localStorage.setItem('toldReminders', kept ?? '');
      fakeServer({ body: { reminders } });
      dispatch(announce('chatConfigLoaded', {} as never));
      await pass(0);
      return shown.splice(0);
    };
    await pass(3_600_000);
    const reminder = delivered(2, '2024-05-01T10:40:00Z');
    expect(await startAgain(reminder, delivered(4, '2024-05-01T08:00:00Z'))).toEqual(['general | Call 2']);
    // The mark from the previous start was stored, so reminder 2 isn't shown again.
    expect(await startAgain(reminder)).toEqual([]);
    // A day later the list starts at midnight. Reminder 3 was never shown, but it was delivered
    // the day before and is left out.
    await pass(24 * 3_600_000);
    expect(await startAgain(delivered(3, '2024-05-01T10:50:00Z'))).toEqual([]);
  });

  it('after do-not-disturb, shows the reminders that were due in the meantime, even if the first request fails', async () => {
    const setPause = (isDnd: boolean) => {
      dispatch({ type: 'PEOPLE_ADD_PEOPLE', user: { id: 7, isDnd } });
      dispatch(syncSelfDnd());
      return pass(0);
    };
    await setPause(true);
    await pass(60_000);
    const reminder = delivered(6, '2024-05-01T10:01:00Z');
    dispatch(actions.reminderDue({ room_id: 5, message_id: 6, reminder_id: 6, excerpt: 'Call 6' }));
    // A request during the pause shows nothing. It must not mark the reminder as shown either, or
    // the request after the pause would skip it.
    expect(await isTold(reminder)).toEqual([]);
    await pass(60_000);
    // The first answer is a failure and the second has the reminder, so the test passes only if
    // the request is repeated within the next minute.
    fakeServer({ status: 500 }, { body: { reminders: [reminder] } });
    await setPause(false);
    await pass(60_000);
    expect(shown).toEqual(['general | Call 6']);
  });
});

it('the notification of a reminder about a photo says "Sent an attachment"', async () => {
  dispatch(actions.reminderDue({ room_id: 5, message_id: 8, reminder_id: 8, excerpt: '' }));
  await pass(0);
  expect(shown).toEqual(['general | Sent an attachment']);
});

it('shows a due reminder even if its room is not in the chat list, but not during do-not-disturb', async () => {
  const due = vi.fn();
  const leave = onRealtime('reminderDue', due);
  // No chat has room 99, so the title comes from `room_name`, without the spaces around it.
  const reminder = { room_id: 99, message_id: 3, reminder_id: 2, room_name: ' Summer fair ', excerpt: 'Call Ana' };
  dispatch(actions.reminderDue(reminder));
  await pass(0);
  expect(shown).toEqual(['Summer fair | Call Ana']);
  dispatch({ type: 'PEOPLE_ADD_PEOPLE', user: { id: 7, isDnd: true } });
  // The same reminder again. showReminder doesn't check whether it was shown before, so
  // do-not-disturb is what holds it back.
  dispatch(actions.reminderDue(reminder));
  await pass(0);
  leave();
  expect(shown).toHaveLength(1);
  // Listeners hear of the reminder both times, because the event is announced before
  // do-not-disturb is considered.
  expect(due).toHaveBeenCalledTimes(2);
});
