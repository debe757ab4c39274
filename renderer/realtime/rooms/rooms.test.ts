// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { addMessages } from '../../conversation/store/messageUpdates';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat, aMessage, chatPayload, messagePayload } from '../../server/chatAdapters/testRecords';
import { onRealtime, type RealtimeEvent } from '../featureHooks';
import { queueDeliveredAck } from '../presence/queueDeliveredAck';
import { startTestSession, type TestSession } from './testSession';

/**
 * Key under which the tests set the server's answer for room 5 and look up the requests for it.
 */
const ROOM = 'GET /rooms/5';
const HIDDEN = 'Sender of the message will be notified when you read it';
const { dispatch } = store;

let session: TestSession;
let announced: unknown[][];
let stopHooks: Array<() => void>;
/**
 * Prepares the chat of room 5, whose id in the chat list is "G5".
 */
const change = (fields: Partial<Chat>) => dispatch(updateChat({ id: 'G5', ...fields }));
/**
 * Returns the payloads of one event in the order in which they were announced.
 */
const announcedAs = (event: RealtimeEvent) =>
  announced.filter(([name]) => name === event).map(([, payload]) => payload);

beforeEach(async () => {
  session = await startTestSession();
  announced = [];
  const events: RealtimeEvent[] = ['roomMarkedRead', 'unlistedRoomHeard', 'roomReloaded', 'roomLeft', 'roomRestored'];
  stopHooks = events.map((event) => onRealtime(event, (payload: unknown) => void announced.push([event, payload])));
});
afterEach(() => {
  // The hooks write to the variable `announced`, not to a fixed array. A hook left over from an
  // earlier test would therefore add duplicates to the list of the next one.
  for (const stop of stopHooks) stop();
  session.signOut();
  vi.useRealTimers();
});

describe('events with a new unread count', () => {
  it('when the unread count of a room becomes 0, marks the room as read and no longer shows a mention', async () => {
    change({ unreadCount: 3, isUnread: true, hasSelfMention: true });
    session.responses[ROOM] = { room: chatPayload({ has_self_mention: false }) };
    session.inbox('inbox:unread-changed', { room_id: 5, unread_count: 0 });
    // This is the state directly after the event, before the server has answered. The mention
    // disappears only with the loaded room, which is why it is checked after `pass(0)`.
    expect(session.chat()).toMatchObject({ unreadCount: 0, isUnread: false, isFullAckReceived: true });
    await session.pass(0);
    expect(session.chat()?.hasSelfMention).toBe(false);
    expect(announcedAs('roomMarkedRead')).toEqual([{ roomId: 5 }]);
    expect(session.hostMessages.at(-1)).toEqual(['set-badge', { count: 0, flash: false, important: false }]);
  });

  it('updates an unread count only if the user is not looking at the chat', () => {
    // While the chat is selected, the count of 2 is ignored and stays 0. As soon as another chat
    // is selected, the same count is taken over.
    dispatch(navigationSliceActions.selectChat('G5'));
    session.inbox('inbox:unread-changed', { room_id: 5, unread_count: 2 });
    expect(session.chat()?.unreadCount).toBe(0);
    dispatch(navigationSliceActions.selectChat('G6'));
    // Uses the other spelling of the field names and strings instead of numbers. Both forms must
    // have the same effect.
    session.inbox('inbox:unread-changed', { roomId: '5', unreadCount: '2' });
    expect(session.chat()).toMatchObject({ unreadCount: 2, isUnread: true, isShowChat: true });
  });

  it('loads a room that is not in the chat list when it gets unread messages', () => {
    // Only the last count may trigger the announcement: 0 means that nothing is unread, and "x" is
    // not a number. An announcement for either of them would make the list below longer than one.
    for (const count of [0, 'x', 1]) session.inbox('inbox:unread-changed', { room_id: 9, unread_count: count });
    expect(announcedAs('unlistedRoomHeard')).toEqual([{ roomId: 9 }]);
  });

  // Formatting and mention syntax become plain text. A message of type "R" from user 9 is replaced
  // by a hint, but the user's own message (7) is not, so its empty preview stays empty. Without
  // any preview text, an attachment is named instead.
  it.each([
    [{ last_message_preview: '**Hi** @[Ben Fox](mention:9)' }, 'Hi @Ben'],
    [{ last_message_preview: '', last_message_ack_type: 'R', last_message_user_id: 9 }, HIDDEN],
    [{ last_message_preview: '', last_message_ack_type: 'R', last_message_user_id: 7 }, ''],
    [{ last_message_at: '2024-05-02T10:00:00Z', last_message_has_attachments: true }, 'Sent an attachment'],
  ])(
    'after a message was changed or deleted, the chat list shows the last message %j as %j',
    (lastMessage, preview) => {
      dispatch(addUpdatePeopleData({ id: 9, name: 'Ben Fox' }));
      session.inbox('inbox:unread-changed', { room_id: 5, reason: 'room_resync', unread_count: 0, ...lastMessage });
      expect(session.chat()?.lastMsgPreview).toBe(preview);
    },
  );

  it('if the event about a changed or deleted message contains no time, loads the time of the last message, but ignores an earlier one', async () => {
    const before = session.chat()?.lastMsgCreatedAt;
    // Contains no `last_message_at`, so the time can only come from the loaded room.
    const recount = { room_id: 5, reason: 'room_resync', last_message_preview: 'x' };
    // Each pair holds the server's time and the time that the chat must show afterwards. The first
    // is earlier than the chat's own time, so `lastTime` returns no change. The second is later
    // and replaces it.
    for (const [time, expected] of [
      ['2024-04-30T10:00:00Z', before],
      ['2024-05-03T10:00:00Z', Date.parse('2024-05-03T10:00:00Z')],
    ]) {
      session.responses[ROOM] = { room: chatPayload({ last_message_at: time }) };
      session.inbox('inbox:unread-changed', recount);
      await session.pass(100);
      expect(session.chat()?.lastMsgCreatedAt).toBe(expected);
    }
  });
});

it('when an important message is deleted before the user has confirmed it, the chat no longer waits for that', async () => {
  change({ importantMessageCount: 1, hasImportantMessages: true });
  session.responses[ROOM] = { room: chatPayload({ important_message_count: 0 }) };
  // The event says nothing about important messages, so the count of 0 must come from the loaded
  // room.
  session.inbox('inbox:unread-changed', { room_id: 5, reason: 'room_resync', unread_count: 0 });
  const confirmed = { importantMessageCount: 0, hasImportantMessages: false };
  await vi.waitFor(() => expect(session.chat()).toMatchObject(confirmed));
});

// In the first case the chat already shows a mention, which the edit may have removed. In the
// second it shows none, but the text mentions everybody. `recheckMention` delays the load in both
// cases, by different branches.
it.each([
  ['Hello', true],
  ['@channel Hello', false],
])(
  'when messages such as "%s" are edited or deleted in a large channel, loads the room only later, and once after several edits',
  async (last_message_preview, hasSelfMention) => {
    // Makes the wait predictable: 5000 members at 5 ms each give at most 25,000 ms, which is below
    // the limit of a minute, and half of that is 12,500 ms.
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    change({ memberCount: 5000, importantMessageCount: 1, hasImportantMessages: true, hasSelfMention });
    session.responses[ROOM] = { room: chatPayload({ important_message_count: 0 }) };
    // An edit keeps the time of the last message.
    const edited = { last_message_preview, last_message_at: session.chat()?.lastMsgCreatedAt };
    // After a deletion, an older message becomes the last one, so the time goes back. The preview
    // must follow nevertheless.
    const deleted = { last_message_preview: 'Earlier', last_message_at: '2024-04-01T10:00:00Z' };
    // The events come at 0, 4 and 8 seconds, and the loop ends at 12 seconds, just before the
    // first wait of 12.5 seconds is over. The new preview must therefore come from the event
    // itself, without a request.
    for (const last of [edited, edited, deleted]) {
      session.inbox('inbox:unread-changed', { room_id: 5, reason: 'room_resync', unread_count: 1, ...last });
      await session.pass(4000);
    }
    expect([session.chat()?.lastMsgPreview, session.requests(ROOM)]).toEqual(['Earlier', []]);
    // Passes the end of the wait. It counts from the first event, because further calls with the
    // same name neither restart it nor add another.
    await session.pass(10_000);
    expect(session.chat()).toMatchObject({ hasImportantMessages: false, hasSelfMention: false });
    // Only calls with the same name share a wait, so loads for different reasons may still be
    // separate requests. The limit leaves room for them.
    expect(session.requests(ROOM).length).toBeLessThan(4);
  },
);

it('when somebody edits a message in a large channel to mention the user, the chat list shows this at once', async () => {
  // With this value, a delayed load would come only after 12,500 ms. The check after 100 ms
  // therefore fails if a direct mention has to wait.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  change({ memberCount: 5000 });
  session.responses[ROOM] = { room: chatPayload({ has_self_mention: true }) };
  const last_message_preview = 'Hello @[Ann](mention:7)';
  session.inbox('inbox:unread-changed', { room_id: 5, reason: 'room_resync', unread_count: 1, last_message_preview });
  await session.pass(100);
  expect(session.chat()?.hasSelfMention).toBe(true);
});

// The number is how many requests for the room are expected within the first 100 ms.
it.each([
  ['Hello @[Ann](mention:7)', 1],
  ['@channel Hello', 0],
])(
  'when "%s" arrives in a large channel, shows the mention at once, but loads the room at once only if it is direct',
  async (body, loads) => {
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    change({ memberCount: 5000 });
    // Must confirm the mention, because `takeOver` writes the server's value into the chat, and
    // false would remove what the message has shown.
    session.responses[ROOM] = { room: chatPayload({ has_self_mention: true }) };
    session.inbox('message:created', messagePayload({ room_id: 5, user_id: 8, body, unread_count: 1 }));
    await session.pass(100);
    expect(session.requests(ROOM)).toHaveLength(loads);
    expect(session.chat()?.hasSelfMention).toBe(true);
    await session.pass(13_000);
    expect(session.chat()?.hasSelfMention).toBe(true);
  },
);

describe('events about a changed room', () => {
  it('if several events arrive while a changed room is being loaded, loads the room only once more', async () => {
    const reads: Array<(room?: unknown) => void> = [];
    // Keeps each request open until the test resolves it, so that events can arrive in between.
    session.responses[ROOM] = () => new Promise((resolve) => reads.push(resolve));
    // The first event starts the request. The other five only add "room" to the same set, which
    // can hold it once, so they lead to a single further load.
    for (let event = 0; event < 6; event++) session.room('room:updated');
    await session.pass(0);
    // An empty answer counts as a failure. Because events have arrived since the request,
    // `loadWaiting` asks again without a pause, and the repetition and the waiting load become one
    // request.
    reads[0]?.(undefined);
    await session.pass(0);
    reads[1]?.({ room: chatPayload({ topic: 'New' }) });
    await session.pass(0);
    expect(reads).toHaveLength(2);
    expect(announcedAs('roomReloaded')).toMatchObject([{ room: { topic: 'New' } }]);
  });

  it('ignores the response with a changed room if the user has signed out in the meantime', async () => {
    const reads: Array<(room: unknown) => void> = [];
    session.responses[ROOM] = () => new Promise((resolve) => reads.push(resolve));
    session.room('room:policy-changed');
    await session.pass(0);
    session.signOut();
    // The answer arrives after the sign-out. `listedChat` then finds no chat, so `takeOver` is
    // never dispatched.
    reads[0]?.({ room: chatPayload() });
    await session.pass(0);
    expect(announcedAs('roomReloaded')).toEqual([]);
  });

  it('removes a room from the chat list and leaves its push channel when the user is removed from the room', async () => {
    // A confirmation of delivery is still queued when the user is removed. After it had time to
    // run, the room's channel must not have been subscribed to a second time.
    dispatch(queueDeliveredAck(5, 90));
    // The user's own id comes as a string here and must still be recognized.
    session.inbox('member:removed', { room_id: 5, user_id: '7' });
    expect(session.closeChat).toHaveBeenCalledWith('G5');
    expect(session.chat()).toBeUndefined();
    expect(announcedAs('roomLeft')).toEqual([{ roomId: 5, chatId: 'G5' }]);
    await session.pass(1000);
    expect(session.service.left).toEqual(['private-room-5']);
    expect(session.service.subscriptions.filter((name) => name === 'private-room-5')).toHaveLength(1);
  });

  it('loads a restored room if it is not in the chat list', () => {
    // Room 5 is in the chat list and room 9 is not. Both are announced as restored, but only room
    // 9 as unlisted.
    for (const room_id of [5, 9]) session.inbox('room:restored', { room_id });
    expect(announcedAs('roomRestored')).toEqual([{ roomId: 5 }, { roomId: 9 }]);
    expect(announcedAs('unlistedRoomHeard')).toEqual([{ roomId: 9 }]);
  });
});

it('when the user becomes an admin, gives them the usual admin rights at once, and then the exact rights from the server', async () => {
  session.responses['GET /rooms/5/permissions'] = {
    is_room_admin: true,
    is_team_admin: false,
    capabilities: { can_send_im: true, can_add_members: true },
  };
  session.responses['GET /rooms/5'] = { room: { id: 5, room_type: 'channel', can_archive: true } };
  // The role "owner" alone must not make the user an admin of the room.
  session.room('member:role-changed', { user_id: 7, role: 'owner' });
  expect(session.chat()).toMatchObject({ isRoomAdmin: false, canSeeMembers: true });
  session.room('member:role-changed', { user_id: 7, role: 'admin' });
  // These rights are assumed from the role, before any answer has arrived.
  expect(session.chat()).toMatchObject({ isRoomAdmin: true, isTeamAdmin: true, canSeeMembers: true });
  await session.pass(0);
  // The server's answer replaces the assumed rights, so being a team admin and seeing the members
  // are withdrawn again.
  expect(session.chat()).toMatchObject({ isRoomAdmin: true, isTeamAdmin: false, canSeeMembers: false });
  expect(announcedAs('roomReloaded')).toMatchObject([{ room: { can_archive: true } }]);
});

describe('a click on an urgent notice', () => {
  // Collects the notifications that were created. Calling `onclick` on an entry stands for the
  // user's click.
  const shown: Array<{ title: string; body: string; onclick: () => void }> = [];
  const openExternal = vi.fn(async () => {});
  beforeEach(async () => {
    // Empties the array in place, because the notification class below keeps adding to this same
    // array.
    shown.length = 0;
    openExternal.mockClear();
    const { KV } = await import('../../foundation/KV');
    // Adds only `shell` to the host API and leaves its other functions as they are.
    Object.assign(KV.api as object, { shell: { openExternal } });
    vi.stubGlobal(
      'Notification',
      class {
        onclick = () => {};
        body: string;
        constructor(
          readonly title: string,
          options: { body: string },
        ) {
          this.body = options.body;
          // Stores the object itself and not a copy, because the click handler is assigned only
          // after the constructor has run.
          shown.push(this);
        }
        close() {}
      },
    );
  });

  // An address that starts with two slashes names another host, not a path. `safeRelativePath`
  // doesn't accept it, so the click opens the inbox of the tenant instead.
  it.each([
    ['/forms/3', 'https://acme.example.com/forms/3'],
    ['//evil.example/x', 'https://acme.example.com/inbox'],
  ])(
    'a click on an urgent notice with the link %s opens a page on the tenant’s website, never on another one',
    async (path, address) => {
      // The title is only a space and becomes empty after trimming. The body then takes the place
      // of the title, and the notification's own body stays empty.
      session.inbox('notice:interrupt', { title: ' ', body: 'Fire drill', action_url: path });
      await session.pass(0);
      expect(shown).toMatchObject([{ title: 'Fire drill', body: '' }]);
      shown[0]?.onclick();
      await vi.waitFor(() => expect(openExternal).toHaveBeenCalledWith(expect.stringContaining(address)));
    },
  );

  it('after the sign-out, a click on an urgent notice opens no page', async () => {
    session.inbox('notice:interrupt', { title: 'Fire drill' });
    await session.pass(0);
    // The sign-out comes between the notice and the click. `stillSignedIn` is then false, so the
    // click only brings the app's window to the front, which the last host message shows.
    session.signOut();
    shown[0]?.onclick();
    expect(openExternal).not.toHaveBeenCalled();
    expect(session.hostMessages.at(-1)).toEqual(['focus-main-window', 'notify:interrupt']);
  });
});

it('when a user has confirmed a request of Ask AI, updates the message and keeps its citations', () => {
  const citations = [{ roomId: 5, messageId: 1, text: 'x' }];
  const message = aMessage({ aiAffordances: { citations } });
  dispatch(addMessages({ [message.id]: message }));
  const action_request = { id: 'a', status: 'confirmed' };
  // The second event has an unknown status. It must not overwrite the confirmed one.
  for (const request of [action_request, { ...action_request, status: 'odd' }]) {
    session.room('ask_ai:action_resolved', { message_id: message.serverId, action_request: request });
  }
  // The event contains only the request, so the citations must survive from the stored message.
  expect(store.getState().messages.byId.get(message.id)?.aiAffordances).toMatchObject({
    citations,
    actionRequest: { status: 'confirmed' },
  });
});

it('handles events as fast with thousands of rooms as with few', () => {
  // The measurement needs the real clock, because a simulated one doesn't advance with the work
  // done.
  vi.useRealTimers();
  // On a busy machine, most events have to wait for the processor. Only the fastest tenth shows how long an event
  // really takes.
  const costWith = (rooms: number) => {
    // The ids start at 10, so they don't collide with room 5 of the session.
    const chats = Array.from({ length: rooms }, (_, index) => aChat({ id: `G${index + 10}`, teamId: index + 10 }));
    dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
    const times = Array.from({ length: 500 }, (_, event) => {
      const start = performance.now();
      // With 50 rooms, each gets ten events. With 5000, the first 500 get one each.
      session.inbox('inbox:unread-changed', { room_id: 10 + (event % rooms), unread_count: event });
      return performance.now() - start;
    });
    // Of 500 sorted times, index 50 marks the end of the fastest tenth.
    return times.sort((a, b) => a - b)[50] as number;
  };
  // Runs once without using the result, so that the code is warmed up and the next measurement
  // isn't too slow.
  costWith(50);
  // If this gives 0.1 ms, the limit below is 0.4 ms. The fixed 0.2 ms keeps tiny times from making
  // the comparison too strict.
  const withFew = costWith(50);
  // Fails if an event copies the table of all rooms, because that takes more than a millisecond.
  expect(costWith(5000)).toBeLessThan(2 * withFew + 0.2);
});
