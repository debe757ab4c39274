// @vitest-environment jsdom
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { createChatRecord } from '../../chats/store/createChatRecord';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { isChatListUnread } from '../../chats/store/unreadRules';
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { addMessages, updateMessage } from '../../conversation/store/messageUpdates';
import '../../chats/joinRealtime';
import { messagePlainText } from '../../conversation/text/messageText';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { addUsers } from '../../people/addUpdatePeopleData';
import type { Chat, Message, Person, ThreadMessage } from '../../server/chatAdapters/records';
import { aChat, aMessage, chatPayload, messagePayload } from '../../server/chatAdapters/testRecords';
import { toThreadMessage } from '../../server/chatAdapters/threads';
import { fakeServer } from '../../server/chatService/testRequests';
import { commonActions } from '../../server/connectivity/commonActions';
import { threadsActions } from '../../threads/threadsSlice';
import { onRealtime } from '../featureHooks';
import { TarnisRealtimeActions as actions } from '../TarnisRealtimeActions';

/**
 * The sign-in before each test stores this ID as `currentUserId`, so a payload with `user_id: ME`
 * is treated as the user's own message.
 */
const ME = 7;
const ROOM = 5;
const { dispatch, getState } = store;
/**
 * Reads the store anew at the time of the call, so call it after the dispatch whose effect is
 * checked. The cast hides `undefined`: if the room has no chat, reading a property of the result
 * throws.
 */
const chat = (roomId = ROOM) => findChatByRoomId(getState(), roomId) as Chat;
/**
 * Looks in room 5 only. The cast hides `undefined`, which is what a deleted message gives.
 */
const stored = (serverId: number) => findMessageByServerId(getState(), ROOM, serverId) as Message;
/**
 * A timer callback runs after the promise callbacks that are already queued. Awaiting this
 * therefore lets a response be handled before a test checks that nothing else has changed. It
 * needs real timers: with fake ones the promise stays pending until the clock is advanced.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
/** Adds a chat whose newest messages are loaded. */
const hold = (fields: Partial<Chat>) =>
  dispatch(addChats({ [`G${fields.teamId ?? ROOM}`]: aChat({ isDirty: false, ...fields }) }));
/**
 * `fields` is spread last and overrides the defaults, even with an explicit `undefined`. Without
 * an `id`, the message gets server ID 77, which is why many tests read `stored(77)` after a bare
 * `arrive({})`.
 */
const arrive = (fields: object, roomId = ROOM) =>
  dispatch(actions.messageCreated({ roomId, message: messagePayload({ room_id: roomId, ...fields }) }));

/** Adds the temporary copy that the chat shows while the user's message is being sent. */
function send(clientUuid: string, message: string, roomId = ROOM): void {
  // Tests refer to this key directly: `send('a', …)` creates `pending_a`.
  const id = `pending_${clientUuid}`;
  // With no server ID and the status `sending`, the copy stays below messages that arrive
  // meanwhile, because `keysWith` inserts those above copies that are still being sent. `as const`
  // keeps the status a literal type instead of widening it to `string`.
  const copy = {
    id,
    clientUuid,
    message,
    userId: ME,
    serverId: null,
    messageStatus: 'sending',
    teamId: roomId,
  } as const;
  // The message is stored before the chat lists its key, so the key can be resolved as soon as it
  // appears in `messageIds`.
  dispatch(
    addMessages({ [id]: aMessage({ ...copy, chatId: `G${roomId}`, createdAt: Date.parse('2024-05-01T10:00:01Z') }) }),
  );
  // The chat must already exist, since its `messageIds` is read here. Its current fields are
  // spread so that the record built by `aChat` keeps them. While `lastMsgId` is a temporary key,
  // `newestServerId` returns 0, so a message from the server doesn't count as overtaken.
  hold({ ...chat(roomId), messageIds: [...chat(roomId).messageIds, id], lastMsgId: id });
}

beforeEach(() => {
  // The store and module-level state, such as the set of messages whose room is loading, are
  // shared by the tests in this file. The old session is ended before the new credentials are set.
  endSession();
  localStorage.clear();
  // Stands in for the desktop bridge: `invoke` resolves to null, and `on` returns an unsubscribe
  // function that does nothing.
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  KV.isOnFocus = true;
  // Several tests select chat G5. Without this reset it could still be open in the next test,
  // where the unread count and scroll position would follow other rules.
  dispatch({ type: 'navigation/resetStates' });
  // The session ID must not be empty, because `loadOmittedBody` returns without a request when
  // there is none.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: ME, isLoggedIn: true }));
  // The common starting point: the newest known message has server ID 50, the last part of its
  // key, and two messages are unread. A message with ID 77 is therefore new, and counting it gives
  // 3.
  hold({ lastMsgId: '5_1_50', unreadCount: 2 });
});

describe('a message that the user sent from this device', () => {
  it('when a sent message arrives from the server, replaces its temporary copy and keeps the unread count', () => {
    send('a', 'Hello');
    arrive({ id: 77, user_id: ME, client_uuid: 'a', body: 'Hello' });
    expect(chat()).toMatchObject({ messageIds: [stored(77).id], lastMsgId: stored(77).id, unreadCount: 2 });
    expect(stored(77)).toMatchObject({ messageStatus: 'sent', isDelivered: true, clientUuid: 'a' });
    // One entry means that the temporary copy was removed and not left in the store beside the
    // message with the server ID.
    expect(getState().messages.byId.size).toBe(1);
  });

  it('keeps a sent message in the chat when it arrives again after a newer message', () => {
    send('a', 'Hello');
    const sent = { id: 77, user_id: ME, client_uuid: 'a', body: 'Hello' };
    // When 77 arrives for the second time, its temporary copy is gone and 78 is the newest
    // message. The repeat must neither drop 77 from the list nor move it below 78.
    for (const message of [sent, { id: 78 }, sent]) arrive(message);
    expect(chat().messageIds).toEqual([stored(77).id, stored(78).id]);
  });

  it('moves a sent message to its place in the server’s order', () => {
    send('a', 'Mine');
    // The copy is still being sent, so `keysWith` puts 77 above it, and then 79 between the two:
    // 77, 79, copy. Once the copy becomes 78, its server ID decides the place: 77, 78, 79.
    arrive({ id: 77, body: 'Earlier' });
    arrive({ id: 79, body: 'Later' });
    arrive({ id: 78, user_id: ME, client_uuid: 'a', body: 'Mine' });
    expect(chat().messageIds.map((key) => getState().messages.byId.get(key)?.message)).toEqual([
      'Earlier',
      'Mine',
      'Later',
    ]);
    // Message 78 arrived last but is older than 79, so it doesn't take over the preview.
    expect(chat().lastMsgPreview).toBe('Later');
  });

  it('recognises a sent message by its text if the server sends no client ID, but only in the same room', () => {
    // `hold` derives the store key from `teamId` but not the `id` field, so both are given and
    // must agree.
    hold({ teamId: 6, id: 'G6' });
    send('a', 'ok', 6);
    // The same author and text, but in room 5. The copy in room 6 must stay until the message
    // arrives there.
    arrive({ id: 77, user_id: ME, client_uuid: null, body: 'ok' });
    expect(chat(6).messageIds).toEqual(['pending_a']);
    arrive({ id: 78, user_id: ME, client_uuid: null, body: 'ok' }, 6);
    // The key starts with the room and ends with the server ID. The test leaves the number between
    // them open.
    expect(chat(6).messageIds).toEqual([expect.stringMatching(/^6_\d+_78$/)]);
  });
});

it('keeps later changes of a message when the original message arrives again', () => {
  // The empty reactions and the missing link preview are stated explicitly, so the repeated event
  // carries an outdated value for each part that is changed below.
  const sent = { id: 77, user_id: ME, client_uuid: 'a', link_preview: null, reactions: [] };
  const link_preview = { url: 'https://example.com', title: 'Example' };
  arrive(sent);
  dispatch(actions.messageReacted({ room_id: ROOM, message_id: 77, reactions: [{ emoji: '👍', user_ids: [8] }] }));
  dispatch(actions.messageUpdated({ room_id: ROOM, id: 77, link_preview_only: true, link_preview }));
  dispatch(actions.messageUpdated({ room_id: ROOM, id: 77, body: 'Good evening' }));
  // A snapshot of the whole message. Comparing it with `toEqual` also catches a field that the
  // repeated event sets back and that no separate check mentions.
  const changed = stored(77);
  arrive(sent);
  expect(stored(77)).toEqual(changed);
});

it('does not show a deleted message again when an event or a response arrives late', () => {
  arrive({ id: 77 });
  dispatch(actions.messageDeleted({ room_id: ROOM, id: 77 }));
  arrive({ id: 77 });
  send('a', 'Hello');
  dispatch({ type: 'TARNIS_TRACK_PENDING_SEND', clientUuid: 'a', chatId: 'G5', optimisticId: 'pending_a', args: {} });
  // The deletion of 78 arrives while the app knows the message only as `pending_a`, without a
  // server ID. The late creation event must then remove the temporary copy instead of turning it
  // into message 78.
  dispatch(actions.messageDeleted({ room_id: ROOM, id: 78 }));
  arrive({ id: 78, user_id: ME, client_uuid: 'a', body: 'Hello' });
  expect(chat()).toMatchObject({ messageIds: [], lastMsgId: undefined });
  expect(getState().messages.byId.size).toBe(0);
});

describe('the unread count of a chat', () => {
  // The columns are the title, the fields of the event, the state of the chat before it, and the
  // expected count, starting from 2. The last message IDs test both limits for message 77: with 78
  // as the newest it is overtaken, so the event's count of 1 is ignored; with 77 itself as the
  // newest it is already counted, so nothing is added.
  it.each([
    ['uses the count in the event', { unread_count: 3 }, {}, 3],
    ['ignores the count while the user is looking at the chat', { unread_count: 3 }, { isOpen: true }, 2],
    ['accepts a count of 0 while the user is looking at the chat', { unread_count: 0 }, { isOpen: true }, 0],
    ['ignores the count in a late event after a newer message', { unread_count: 1 }, { lastMsgId: '5_1_78' }, 2],
    ['adds one if the event contains no count', {}, {}, 3],
    ['does not count the user’s own message from another device', { user_id: ME }, {}, 2],
    ['does not count a message that the chat list already includes', {}, { lastMsgId: '5_1_77' }, 2],
  ])(
    'updates the unread count when a message arrives: %s',
    (_name, fields, { isOpen, ...held }: { isOpen?: boolean; lastMsgId?: string }, count) => {
      if (isOpen) dispatch(navigationSliceActions.selectChat('G5'));
      hold({ ...chat(), ...held });
      arrive(fields);
      // The same message again, now without a count. If the repeat were treated as new, one would
      // be added, for example 4 instead of 3 in the first row.
      arrive({ ...fields, unread_count: undefined });
      expect(chat()).toMatchObject({ unreadCount: count, messageIds: [stored(77).id] });
    },
  );
});

it('counts messages that arrive while an unread chat is loading, so that the “new messages” line is above the first one', () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  hold({ ...chat(), isDirty: true, unreadCount: 0, openUnreadCount: 2 });
  // Starting from 2, the first 77 makes 3. The repeated 77 and the user's own 78 add nothing.
  for (const message of [{ id: 77 }, { id: 77 }, { id: 78, user_id: ME }]) arrive(message);
  expect(chat()).toMatchObject({ unreadCount: 0, openUnreadCount: 3 });
});

it('keeps the scroll position of the open chat when a message arrives, and forgets it in other chats', () => {
  dispatch(updateChat({ id: 'G5', lastScrollTop: 300 }));
  dispatch(navigationSliceActions.selectChat('G5'));
  arrive({});
  expect(chat().lastScrollTop).toBe(300);
  dispatch(navigationSliceActions.selectChat(''));
  // A new ID is needed here, because a second 77 would be a repeat of the message above.
  arrive({ id: 78 });
  expect(chat().lastScrollTop).toBeUndefined();
});

it("forgets the scroll position of the open chat when the user's own message arrives, for example a file from the drive", () => {
  dispatch(updateChat({ id: 'G5', lastScrollTop: 300 }));
  dispatch(navigationSliceActions.selectChat('G5'));
  // The chat is open, as in the test before. Only the author differs, and that is enough to drop
  // the stored position.
  arrive({ user_id: ME });
  expect(chat().lastScrollTop).toBeUndefined();
});

it('if the chat’s newest messages are not loaded, shows a hint instead of a new message', () => {
  hold({ ...chat(), messageIds: ['5_1_1'] });
  dispatch({ type: 'UPDATE_CHAT_DATA', chat: { id: 'G5', isBottomScroll: true } });
  arrive({});
  // The key list stays as it was, but the chat list still shows the new text. `Good morning` is
  // the default text of the test payload.
  expect(chat()).toMatchObject({ messageIds: ['5_1_1'], isShowNewMessageText: true, lastMsgPreview: 'Good morning' });
});

it('does not show an old message if other messages may be missing between it and the loaded ones', () => {
  arrive({ id: 90, body: 'Shown' });
  send('a', 'Never sent');
  dispatch(updateMessage({ id: 'pending_a', messageStatus: 'failed', isSendFailed: true }));
  // The failed copy is no longer `sending`, so it doesn't count as later and 95 goes below it: 90,
  // failed copy, 95.
  arrive({ id: 95, body: 'Newest' });
  // This old message arrives late, because its response was lost. Messages between it and the loaded ones may be
  // missing, so it isn't shown.
  send('b', 'Long there');
  // The oldest loaded server ID is 90 and nothing loaded is older than 77. Because older messages
  // may still exist on the server, `keysWith` leaves 77 out.
  arrive({ id: 77, user_id: ME, client_uuid: 'b', body: 'Long there' });
  // This one fits between loaded messages: 90 is before it and 95 is the first later one, so it
  // goes directly above 95 and below the failed copy.
  arrive({ id: 93, body: 'Late' });
  const shown = () => chat().messageIds.map((key) => getState().messages.byId.get(key)?.message);
  expect(shown()).toEqual(['Shown', 'Never sent', 'Late', 'Newest']);
  // The chat is now loaded from its beginning, so no messages can be missing.
  dispatch(updateChat({ id: 'G5', isTopScroll: false }));
  // Again older than everything loaded, but with `isTopScroll` false `keysWith` inserts it above
  // 90.
  arrive({ id: 78, body: 'Earlier' });
  expect(shown()[0]).toBe('Earlier');
});

it('in the chat list, shows a message without text as "Sent an attachment" or with its forwarded text', () => {
  arrive({ body: '', attachments: [{ id: 3, name: 'note.webm', content_type: 'audio/webm' }] });
  expect(chat().lastMsgPreview).toBe('Sent an attachment');
  const quoted = { message_id: 1, room_id: 2, quoted_text: 'Ask @[Ann Lee](mention:4)' };
  arrive({ id: 78, body: '', forwarded_from: quoted });
  expect(chat().lastMsgPreview).toBe('Ask @Ann Lee');
});

it('does not show a reply in the chat if it belongs only to its thread', () => {
  const before = getState().messages;
  const replied = vi.fn();
  const leave = onRealtime('threadReplied', replied);
  arrive({ in_thread: true, thread_only: true, parent_message_id: 50 });
  leave();
  expect(replied).toHaveBeenCalledWith(expect.objectContaining({ chatId: 'G5', isSelf: false }));
  // `toBe` compares references, so this proves that nothing in the messages slice was replaced,
  // not just that the contents are equal.
  expect(getState().messages).toBe(before);
  expect(chat().lastMsgId).toBe('5_1_50');
});

it('when a message arrives in a room that is not in the chat list, tells features to load the room', () => {
  const heard = vi.fn();
  const leave = onRealtime('unlistedRoomHeard', heard);
  arrive({}, 99);
  leave();
  // No waiting is needed: `messageOfNewRoom` dispatches the announcement before its first `await`
  // has let other code run.
  expect(heard).toHaveBeenCalledWith({ roomId: 99 });
  expect(getState().messages.byId.size).toBe(0);
});

it('counts an unread mention when the room is not in the chat list, or when the open chat shows only older messages', async () => {
  const counted = vi.fn();
  const mention = { user_id: 8, body: `@[Ann](mention:${ME}) look` };
  const leave = [
    onRealtime('mentionsChanged', counted),
    onRealtime('unlistedRoomHeard', () => hold({ id: 'G99', teamId: 99 })),
  ];
  dispatch(navigationSliceActions.selectChat('G5'));
  // The chat is open and shows its newest messages, so the user sees this mention and it isn't
  // counted.
  arrive({ id: 80, ...mention });
  expect(counted).not.toHaveBeenCalled();
  // From here on the open chat shows older messages, so mention 81 is out of sight and counts as
  // unread.
  dispatch(updateChat({ id: 'G5', isBottomScroll: true }));
  arrive({ id: 81, ...mention });
  // The listener above adds the chat as soon as the room is announced. `messageOfNewRoom` then
  // finds it at the first check and skips its retry pauses. The chat needs its `teamId`, because
  // without one the function returns before the mention is counted.
  arrive({ id: 82, ...mention }, 99);
  await vi.waitFor(() => expect(counted.mock.calls).toEqual([[{ roomId: 5 }], [{ roomId: 99 }]]));
  for (const stop of leave) stop();
});

it('loads the room when a message arrives in a chat that is known only from the local history', () => {
  const heard = vi.fn();
  const leave = onRealtime('unlistedRoomHeard', heard);
  // Unlike room 99 in the tests above, this room has a record in the store. The record alone must
  // not be enough to treat the room as listed.
  dispatch(addChats({ G98: createChatRecord(98, { isGroupChat: true }) }));
  arrive({}, 98);
  leave();
  expect(heard).toHaveBeenCalledWith({ roomId: 98 });
});

it.each([
  ['somebody writes', {}],
  ['somebody replies', { in_thread: true, thread_only: true, parent_message_id: 50 }],
])('when %s in an archived channel, notices that the channel was restored', async (_name, fields) => {
  hold({ archived: true });
  // The server's answer is prepared before the message arrives, because the arrival triggers the
  // request for the room.
  fakeServer({ body: { room: { id: ROOM, room_type: 'channel', name: 'launch', archived: false } } });
  arrive(fields);
  await vi.waitFor(() => expect(chat().archived).toBe(false));
});

it('when a message arrives in a closed chat, shows the chat in the list again and updates the author’s photo', () => {
  dispatch(addUsers({ 8: { id: 8, name: 'Ben', photo: 'old.png' } as Person }));
  const photo = { user_avatar_url: 'https://acme.example/ben.png', user_avatar_updated_at: 5 };
  arrive({ id: 90, user_id: 8, unread_count: 0, ...photo });
  expect(getState().chats.openChatIds).toEqual(['G5']);
  // The version in the photo's address comes from `user_avatar_updated_at`, so a photo that is
  // replaced at the same URL still gets a new address.
  expect(getState().peopleData.peopleById.get(8)).toMatchObject({ name: 'Ben', photo: `${photo.user_avatar_url}?v=5` });
});

it('updates a person’s name when a message from them arrives with a new name', async () => {
  dispatch(addUsers({ 8: { id: 8, name: 'Ben Fox', photo: '' } as Person }));
  const sent = fakeServer({ body: { user: { id: 8, full_name: 'Ben Wolf' } } });
  // The second message arrives before the first request is answered, so the new name is noticed
  // twice but must lead to one request.
  for (const id of [90, 91]) arrive({ id, user_id: 8, user_name: 'Ben Wolf' });
  await vi.waitFor(() => expect(getState().peopleData.peopleById.get(8)?.name).toBe('Ben Wolf'));
  expect(sent.filter(({ line }) => line.includes('/users/8'))).toHaveLength(1);
});

it('keeps an edit that arrives while the full text of a long message is loading', async () => {
  const sent = fakeServer({ body: { message: messagePayload({ body: 'The whole story' }) } });
  arrive({ body: '', body_omitted: true });
  // Dispatched in the same turn as the arrival, so the edit is stored before the response is
  // handled. `loadOmittedBody` then merges the loaded message with the stored one through
  // `withLaterChanges`.
  dispatch(actions.messageUpdated({ room_id: ROOM, id: 77, body: 'In short' }));
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  // Without this pause the checks could pass simply because the response had not been processed
  // yet.
  await settled();
  expect(stored(77).message).toBe('In short');
  expect(chat().lastMsgPreview).toBe('In short');
});

it('if a sent message is too long for its event, keeps showing its temporary copy until the full text has loaded', async () => {
  const sent = fakeServer({ body: { message: messagePayload({ body: 'The whole story' }) } });
  send('a', 'The who…');
  arrive({ user_id: ME, client_uuid: 'a', body: '', body_omitted: true });
  // The key `5:77` is still in the `loading` set, so the repeated event starts no second request.
  arrive({ user_id: ME, client_uuid: 'a', body: '', body_omitted: true });
  // Checked before the response can arrive. The event's empty body must not blank the text that
  // the user already sees.
  expect(stored(77).message).toBe('The who…');
  expect(chat().lastMsgPreview).toBe('The who…');
  await vi.waitFor(() => expect(stored(77).message).toBe('The whole story'));
  expect(chat().lastMsgPreview).toBe('The whole story');
  expect(sent.filter(({ line }) => line.includes('/messages/77'))).toHaveLength(1);
});

describe('a change of a message', () => {
  // Runs after the outer `beforeEach`. Message 77 is the last one in the chat and 76 an earlier
  // one, so tests that need a further message use 78 or higher.
  beforeEach(() => {
    arrive({ id: 76, body: 'First' });
    arrive({ id: 77, body: 'Second' });
  });

  it('updates the preview in the chat list if the last message was changed', () => {
    dispatch(actions.messageUpdated({ roomId: ROOM, id: 76, body: 'Old' }));
    // Message 76 isn't the last one, so its new text doesn't reach the preview.
    expect(chat().lastMsgPreview).toBe('Second');
    dispatch(actions.messageUpdated({ roomId: ROOM, id: 77, body: '**New** for @[Ann Lee](mention:9)' }));
    expect(chat().lastMsgPreview).toBe('New for @Ann Lee');
    expect(stored(76)).toMatchObject({ message: 'Old', isEdited: true });
  });

  it('keeps text in angle brackets and typed HTML entities when a message is edited', () => {
    dispatch(actions.messageUpdated({ roomId: ROOM, id: 77, body: 'Put &lt;name&gt; for &amp;lt;' }));
    // Entities are decoded exactly once: `&lt;name&gt;` becomes `<name>`, while `&amp;lt;` becomes
    // `&lt;`. A second pass would turn that into `<` and lose what the user typed.
    expect(messagePlainText(stored(77))).toBe('Put <name> for &lt;');
  });

  it('when one part of a message changes, updates only that part and informs features that have a copy of the message', () => {
    const patched = vi.fn();
    const leave = onRealtime('messagePatched', patched);
    const transcript = { status: 'completed', text: 'Hi', error: null };
    dispatch(actions.messageUpdated({ roomId: ROOM, id: 77, update_kind: 'transcript', transcript }));
    // This event names a single `user_id`, whereas others send a `user_ids` list. Both end up as a
    // list in the stored reaction, with the emoji as its `key`.
    dispatch(actions.messageReacted({ room_id: ROOM, message_id: 77, reactions: [{ emoji: '👍', user_id: 9 }] }));
    leave();
    expect(stored(77)).toMatchObject({ message: 'Second', transcript, reactions: [{ key: '👍', user_ids: [9] }] });
    expect(patched).toHaveBeenCalledTimes(2);
  });

  it('loads the whole message again when the server reports a kind of change that the app does not know', async () => {
    fakeServer({ body: { message: messagePayload({ id: 77, body: 'Second, corrected' }) } });
    // The event's own body equals the stored text, so the corrected text can come only from the
    // message that is loaded again.
    dispatch(actions.messageUpdated({ roomId: ROOM, id: 77, update_kind: 'body_v2', body: 'Second' }));
    await vi.waitFor(() => expect(stored(77).message).toBe('Second, corrected'));
  });

  it('removes a deleted message from the chat and the store', () => {
    const removed = vi.fn();
    const leave = onRealtime('messageRemoved', removed);
    dispatch(actions.messageDeleted({ roomId: ROOM, id: 76 }));
    leave();
    expect(stored(76)).toBeUndefined();
    expect(chat().messageIds).toEqual([stored(77).id]);
    expect(removed).toHaveBeenCalledWith(expect.objectContaining({ serverId: 76, parentThread: null }));
  });

  it('updates an attachment when the server has processed it', () => {
    // The attachments are listed as 4, 3 so that a match by position would fail. The event below
    // also gives the ID as the string `'3'`, although the attachment has the number 3.
    arrive({ id: 78, attachments: [4, 3].map((id) => ({ id, processing_status: 'processing' })) });
    const attachment = { url: 'https://files.example/b', duration_ms: 0 };
    dispatch(actions.chatMediaReady({ roomId: ROOM, media_id: '3', attachment }));
    const [first, second] = stored(78).attachments;
    expect(first?.processingStatus).toBe('processing');
    expect(second).toMatchObject({
      processingStatus: 'ready',
      downloadUrl: attachment.url,
      storageUrl: attachment.url,
    });
    // A duration of 0 is stored as no duration at all.
    expect(second?.durationMs).toBeUndefined();
    // The repeated creation event still says `processing`. It must not set the finished attachment
    // back.
    arrive({ id: 78, attachments: [4, 3].map((id) => ({ id, processing_status: 'processing' })) });
    expect(stored(78).attachments[1]).toEqual(second);
  });

  it('informs features when the server has processed an attachment in a reply that is visible only in its thread', () => {
    const patched = vi.fn();
    const leave = onRealtime('messagePatched', patched);
    dispatch(threadsActions.panelOpened({ chatId: 'G5', roomId: ROOM, rootServerId: 50, highlightServerId: null }));
    const payload = messagePayload({ id: 79, attachments: [{ id: 3, processing_status: 'pending' }] });
    const reply = toThreadMessage(payload, { teamId: ROOM }) as ThreadMessage;
    // The reply goes into the threads slice and not into the chat's messages, so the attachment
    // has to be found there.
    dispatch(threadsActions.replyReceived({ rootServerId: 50, reply }));
    // The event has no attachment details here. The status must change to `ready` all the same.
    dispatch(actions.chatMediaReady({ roomId: ROOM, media_id: 3 }));
    leave();
    const patch = expect.objectContaining({ attachments: [expect.objectContaining({ processingStatus: 'ready' })] });
    expect(patched).toHaveBeenCalledWith({ roomId: ROOM, serverId: 79, patch });
  });
});

it('when the reactions to a message change, loads them only if the message itself is loaded', async () => {
  const sent = fakeServer({ body: { message: messagePayload({ reactions: [{ emoji: '👍', user_ids: [9] }] }) } });
  dispatch(actions.messageReactionsCounted({ room_id: ROOM, message_id: 77 }));
  // Message 77 hasn't arrived yet, so there is nothing to update and no request is made.
  expect(sent).toEqual([]);
  arrive({});
  for (let event = 0; event < 4; event += 1)
    dispatch(actions.messageReactionsCounted({ room_id: ROOM, message_id: 77 }));
  await vi.waitFor(() => expect(stored(77).reactions).toHaveLength(1));
  await settled();
  // Four events lead to two requests: one for the first event, and one more for those that came
  // while it was running, since its answer may predate them. The pause before this check gives a
  // third request time to show up.
  expect(sent).toHaveLength(2);
});

it('if the event about an acknowledged message arrives twice, lowers the count of important messages only once', () => {
  arrive({ id: 78, ack_type: 'important' });
  arrive({ id: 79, ack_type: 'important' });
  expect(chat()).toMatchObject({ importantMessageCount: 2, hasImportantMessages: true });
  const acknowledgement = { roomId: ROOM, message_id: 78, user_id: ME, acknowledged_at: '2024-05-01T11:00:00Z' };
  for (let event = 0; event < 2; event += 1) dispatch(actions.messageAcknowledged(acknowledgement));
  // Starting from 2, a second reduction for the same message would give 0.
  expect(chat().importantMessageCount).toBe(1);
  expect(stored(78)).toMatchObject({ markAsAcked: true, msgAckAt: Date.parse(acknowledgement.acknowledged_at) });
});

it('if a newer message has arrived first, asks the server whether an important one was counted, but not all members at once', async () => {
  vi.useFakeTimers();
  // Registered right away so that real timers return even if an expectation below fails. `settled`
  // in other tests would otherwise hang.
  onTestFinished(() => void vi.useRealTimers());
  // Fixes the random part of the delay, so that the request falls between 10 and 20 seconds after
  // the event.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  hold({ ...chat(), memberCount: 5000 });
  arrive({ id: 79 });
  const sent = fakeServer({
    body: { room: chatPayload({ important_message_count: 1, has_important_messages: true }) },
  });
  // Message 78 is older than 79, so the app can't tell from the order whether the chat's count
  // already includes it. The count of 1 comes from the server's room data.
  arrive({ id: 78, ack_type: 'important' });
  await vi.advanceTimersByTimeAsync(10_000);
  // The pattern matches a request for the room itself, with or without a query, but not one for a
  // path below it, such as its messages.
  expect(sent.filter(({ line }) => /rooms\/5($|\?)/.test(line))).toEqual([]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(chat()).toMatchObject({ importantMessageCount: 1, hasImportantMessages: true });
});

it('a muted chat counts as unread when somebody replies to the user, but not for other messages', () => {
  hold({ isMuted: true, isFullAckReceived: true });
  arrive({ id: 78 });
  expect(isChatListUnread(chat(), true)).toBe(false);
  // The parent's author is the user, which makes this a reply to them. That is the only relevant
  // difference from message 78 above.
  arrive({ id: 79, parent: { id: 50, user_id: ME, body: 'Lunch?', created_at: '2024-05-01T09:00:00Z' } });
  expect(isChatListUnread(chat(), true)).toBe(true);
});

it('a chat no longer waits for a read receipt when the user has confirmed the message', () => {
  arrive({ id: 78, ack_type: 'read_receipt' });
  expect(chat()).toMatchObject({ readReceiptMessageCount: 1, hasReadReceiptMessages: true });
  fakeServer({ body: {} });
  dispatch(actions.messageAcknowledged({ roomId: ROOM, message_id: 78, user_id: ME }));
  // The flag has to change together with the count: when the last open receipt is confirmed, 1
  // becomes 0 and the flag becomes false.
  expect(chat()).toMatchObject({ readReceiptMessageCount: 0, hasReadReceiptMessages: false });
});

it('loads the text of a system message in the user’s language, but only once', async () => {
  const sent = fakeServer({ body: { message: messagePayload({ body: 'Ana hat den Kanal umbenannt' }) } });
  dispatch(commonActions.changeAppLanguge({ lang: 'de' }));
  const notice = { is_system: true, system_kind: 'renamed', body: 'Ana renamed the channel' };
  arrive(notice);
  // The text from the event is shown at once and replaced when the translated one has loaded.
  expect(stored(77).message).toBe('Ana renamed the channel');
  await vi.waitFor(() => expect(stored(77).message).toBe('Ana hat den Kanal umbenannt'));
  expect(chat().lastMsgPreview).toBe('Ana hat den Kanal umbenannt');
  // The repeat carries the untranslated text again. It must neither overwrite the loaded
  // translation nor cause another request.
  arrive(notice);
  expect(stored(77).message).toBe('Ana hat den Kanal umbenannt');
  expect(sent.filter(({ line }) => line.endsWith('/messages/77'))).toHaveLength(1);
});
