// @vitest-environment jsdom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { deleteMessagesAsync } from '../../conversation/changes/deleteMessagesAsync';
import { addMessages } from '../../conversation/store/messageUpdates';
import { selectNotice } from '../../foundation/dialogs/confirmDialogSlice';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession, selectAccountKey } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { announce } from '../../realtime/featureHooks';
import type { Person } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { noteResponse } from '../../server/connectivity/noteResponse';
import { leftRooms } from '../drafts/leftRooms';
import * as uploads from '../uploads/uploadChatMediaAsync';
import { cleanData, setMessageBody } from './draftActions';
import { returnFailedMessage } from './returnFailedMessage';
import type { SendArguments } from './SendArguments';
import { sendMessageAsync } from './sendMessageAsync';
import { sendWritten } from './sendWritten';
import '../../app/lateBoundBundles';
import '../unsent/checkRestoredSends';

const { dispatch, getState } = store;
/**
 * Messages of chat G5 in the order of its list. Keys without a loaded message are dropped, so the
 * length counts only what the store really holds.
 */
const shown = () =>
  (getState().chats.byId.get('G5')?.messageIds ?? []).flatMap((key) => getState().messages.byId.get(key) ?? []);
/**
 * Covers the sends of all chats, in the order they were tracked, whereas `shown` and `failed` look
 * at G5 only. Failed sends stay in here too, which is why some tests pick an entry by its
 * position.
 */
const pending = () => Object.values(getState().sendBar.pendingSends);
const failed = () => getState().failedMessages.failedMessagesChats.G5 ?? [];
/**
 * A message as the server returns it. `client_uuid` is what ties it to a local copy, so a row
 * without a matching one counts as somebody else's message. Its time equals the start of the fake
 * clock.
 */
const stored = (id: number, uuid?: unknown, body = 'Hi') => ({
  id,
  room_id: 5,
  user_id: 7,
  user_name: 'Ann',
  body,
  created_at: '2024-06-01T12:00:00Z',
  client_uuid: uuid,
});
const file = (name: string) => new File(['x'], name, { type: 'text/plain' });
/**
 * The given fields come last and replace the defaults, so a test can switch to another chat by
 * passing `chatId` and `teamId` together.
 */
const send = (args: Partial<SendArguments> = {}) =>
  dispatch(sendMessageAsync({ fromUserId: 7, chatId: 'G5', teamId: 5, isGroupChat: true, message: 'Hi', ...args }));

/** Waits long enough for all attempts to send a message, but not for the first search of the room's history. */
async function untilGivenUp<Result>(sending: Promise<Result>): Promise<Result> {
  await vi.advanceTimersByTimeAsync(62_000);
  return sending;
}

const post = vi.fn();
const list = vi.fn();

beforeEach(() => {
  // The clock has to be faked before anything below runs, because waits and age limits are
  // computed from `Date.now()` as well as from timers.
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  localStorage.clear();
  // Some state lives in module-level maps outside the store, such as the returned messages and the
  // remembered last messages. They are cleared at the end of a session, so without this call one
  // test could hand its message ID to the next.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  // One test ends with the server still marked as down, which would hold back the sends of the
  // next one.
  KV.isServerDown = false;
  const ann = { sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme.example.com' };
  dispatch(authSliceActions.setCredentials(ann));
  dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 1, teamId: 5, chatId: 'G5', message: 'Before' }) }));
  // The chat's newest message isn't loaded, so only the chat list shows it.
  dispatch(addChats({ G5: { ...aChat(), messageIds: ['m'], lastMsgId: '5_1_2', lastMsgPreview: 'Newest' } }));
  // A reset also drops one-time responses that the previous test left unused. An empty history is
  // the default, so a search finds nothing unless a test says otherwise.
  post.mockReset();
  list.mockReset().mockResolvedValue({ messages: [] });
  // Tests set the responses for sending and listing messages. All other requests succeed.
  AppNav.Set('domain', 'acme.example.com');
  vi.stubGlobal('fetch', async () => Response.json({}));
  vi.spyOn(chatService, 'sendMessage').mockImplementation(post);
  vi.spyOn(chatService, 'listMessages').mockImplementation(list);
});

it('shows a message immediately, and marks it as sent when the server confirms it', async () => {
  post.mockImplementation(async (_token, _room, { clientUuid }) => ({ message: stored(9, clientUuid) }));
  // Not awaited yet, because the next lines look at the local copy before the response has been
  // handled.
  const sending = send();
  expect(shown().at(-1)).toMatchObject({ message: 'Hi', messageStatus: 'sending', userId: 7 });
  expect(getState().chats.byId.get('G5')?.lastMsgPreview).toContain('Hi');
  expect(pending()).toMatchObject([{ status: 'sending', chatId: 'G5', args: { message: 'Hi' } }]);
  expect(await sending).toBe(true);
  expect(shown().at(-1)).toMatchObject({ serverId: 9, messageStatus: 'sent', isDelivered: true, isSendFailed: false });
  // Two messages are "Before" and the sent one: the server's version has taken the place of the
  // local copy instead of being added next to it.
  expect([shown().length, pending(), getState().pendingMessages.G5]).toEqual([2, [], []]);
});

// Each row pairs what the composer passes with what must reach the server. The last two kinds of
// row show the order of precedence for replies: a quoted message 4 alone becomes the parent, but
// an explicit parent 6 wins over it. Mention markup goes out unchanged.
test.each<[Partial<SendArguments>, object]>([
  [
    { ackType: 'T', escalateToUserId: 3 },
    { ackType: 'T', escalateAfterMinutes: undefined },
  ],
  [{ repliedMsg: { id: 4, createdAt: 1 } }, { parentMessageId: 4 }],
  [{ repliedMsg: { id: 4, createdAt: 1 }, parentMessageId: 6 }, { parentMessageId: 6 }],
  [{ message: '@[Ben](mention:3) hi' }, { body: '@[Ben](mention:3) hi' }],
])('for the message %j, sends the fields %j to the server', async (args, body) => {
  post.mockResolvedValue({ status: 'queued' });
  await send(args);
  expect(post).toHaveBeenCalledWith('t', 5, expect.objectContaining(body));
});

it('if the server has only queued a message, searches the history until the message is found', async () => {
  post.mockResolvedValue({ status: 'queued' });
  await send();
  // The first search is due after 15 s, so there is none at 14 s. It runs within the next 2 s and
  // fails, which must leave the message as "sending". The second one follows 45 s after the first,
  // at 60 s, and the clock then stands at 61 s.
  await vi.advanceTimersByTimeAsync(14_000);
  expect(list).not.toHaveBeenCalled();
  list.mockRejectedValueOnce(new Error('no'));
  await vi.advanceTimersByTimeAsync(2000);
  expect(shown().at(-1)).toMatchObject({ messageStatus: 'sending' });
  // Row 8 has no client ID and must not be mistaken for the queued message. Both rows fit on one
  // page, so each search makes a single request and the count of 2 below is the number of
  // searches.
  list.mockResolvedValue({ messages: [stored(9, pending()[0]?.clientUuid), stored(8, null, 'Other')] });
  await vi.advanceTimersByTimeAsync(45_000);
  expect(shown().at(-1)).toMatchObject({ serverId: 9, messageStatus: 'sent' });
  await vi.advanceTimersByTimeAsync(900_000);
  expect(list).toHaveBeenCalledTimes(2);
});

it('marks a message as failed if the server has accepted it but it never appears in the history', async () => {
  const warn = vi.spyOn(log, 'warn').mockReturnValue();
  post.mockResolvedValue({ status: 'queued' });
  await send();
  // The searches run 15, 60, 180 and 360 s after sending, which gives the four calls and the 360 s
  // in the warning. Only after the last of them is the message marked as failed.
  await vi.advanceTimersByTimeAsync(900_000);
  expect(list).toHaveBeenCalledTimes(4);
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('not on the server after 360s'), { roomId: 5 });
  expect(shown().at(-1)).toMatchObject({ isSendFailed: true });
});

it('when a queued message is marked as failed, keeps searching for one that was sent minutes later', async () => {
  post.mockResolvedValue({ status: 'queued' });
  await send({ message: 'First' });
  // The last search for "First" comes at 360 s, when "Late" is only 10 s old. At 370 s the first
  // has therefore failed, while the second is younger than a full round of searches and gets a new
  // one. That round starts with a search at 375 s, which is covered by the 15 s added below.
  await vi.advanceTimersByTimeAsync(350_000);
  await send({ message: 'Late' });
  await vi.advanceTimersByTimeAsync(20_000);
  expect(shown().map(({ isSendFailed }) => isSendFailed)).toEqual([false, true, false]);
  // "First" is still tracked although it has failed, so "Late" is the second entry.
  list.mockResolvedValue({ messages: [stored(9, pending()[1]?.clientUuid, 'Late')] });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(shown().at(-1)).toMatchObject({ serverId: 9, messageStatus: 'sent' });
});

it('searches for a queued message again after an outage, and marks it as failed if it is not found', async () => {
  post.mockResolvedValue({ status: 'queued' });
  await send();
  // All four searches fail within the 400 s. A history that could not be read doesn't prove that
  // the message is missing, so it stays "sending" and the searches stop.
  list.mockRejectedValue(new TypeError('Failed to fetch'));
  await vi.advanceTimersByTimeAsync(400_000);
  expect(shown().at(-1)).toMatchObject({ messageStatus: 'sending' });
  list.mockResolvedValue({ messages: [] });
  // This starts a new round. Now the history can be read and is empty, so after another 360 s the
  // message may be marked as failed.
  void dispatch(announce('roomListStale'));
  await vi.advanceTimersByTimeAsync(400_000);
  expect(shown().at(-1)).toMatchObject({ isSendFailed: true });
});

/**
 * Has the shape of an error response, not of an `Error`. Its text is expected word for word in
 * `ackRefusal` below.
 */
const refusal = { status: 422, error: { code: 'ack_not_allowed_in_channel', message: 'Not in channels.' } };

// The last column tells whether the server surely did not take the message. Only then is it posted
// just once, are its uploaded files deleted and is the user shown a notice. A response that is
// lost or empty leaves this open, so the post is repeated.
test.each([
  ['a refusal', () => Promise.reject(refusal), true],
  ['a lost response', () => Promise.reject(new TypeError('Failed to fetch')), false],
  ['an empty response, as during an outage', () => Promise.resolve(undefined), false],
])('shows a message as failed after %s, and keeps its files', async (_name, respond, isDeletedThere) => {
  const files = [file('a.txt'), file('b.txt')];
  const item = { localId: '1', fileSize: 1, mimeType: 'text/plain', mediaType: 'file', progress: 100 } as const;
  // One file is uploaded and the other is not. The message goes out with media 20 alone, and the
  // two files take separate ways afterwards: `b.txt` returns to the chat's draft at once, while
  // `a.txt` stays with the failed message.
  const items = [
    { ...item, fileName: 'a.txt', status: 'uploaded' as const, mediaId: 20 },
    { ...item, fileName: 'b.txt', status: 'failed' as const },
  ];
  vi.spyOn(uploads, 'uploadChatMediaAsync').mockReturnValue(async () => ({ mediaIds: [20], items }));
  const cancel = vi.spyOn(uploads, 'cancelChatMediaUploadAsync').mockReturnValue(async () => {});
  post.mockImplementation(respond);
  // True although the message failed: it was accepted for sending and has its own entry in the
  // chat. False is kept for messages that never get that far.
  expect(await untilGivenUp(send({ attachments: files }))).toBe(true);
  expect(post).toHaveBeenCalledTimes(isDeletedThere ? 1 : 15);
  expect(getState().chats.byId.get('G5')?.multimediaMessageBody).toMatchObject([{ fileObj: files[1] }]);
  expect(post.mock.calls[0]?.[2]).toMatchObject({ mediaIds: [20] });
  expect(shown().at(-1)).toMatchObject({ isSendFailed: true, messageStatus: 'failed' });
  expect(failed()).toMatchObject([{ msgObj: { message: 'Hi' }, funcArgs: { message: 'Hi', attachments: [files[0]] } }]);
  // The local copy had taken over the preview in the chat list. After the failure the remembered
  // one is back, although that message itself isn't loaded.
  expect(getState().chats.byId.get('G5')).toMatchObject({ lastMsgId: '5_1_2', lastMsgPreview: 'Newest' });
  // If only the response was lost, others may see the message with its files, so these must not be deleted.
  expect(cancel).toHaveBeenCalledTimes(isDeletedThere ? 1 : 0);
  expect(getState().channels.ackRefusal).toBe(isDeletedThere ? 'Not in channels.' : null);
  expect(selectNotice(getState()) !== null).toBe(isDeletedThere);
});

it('marks a message as sent when its realtime event arrives, even if the response is lost', async () => {
  const { messageCreated } = (await import('../../realtime/TarnisRealtimeActions')).TarnisRealtimeActions;
  // The event is handled inside the request, before the response gets lost. By then the message is
  // confirmed, so the error must lead neither to another post nor to an entry among the failed
  // messages.
  post.mockImplementation(async (_token, _room, { clientUuid }) => {
    dispatch(messageCreated({ roomId: 5, message: stored(9, clientUuid) }));
    throw new TypeError('Failed to fetch');
  });
  await untilGivenUp(send());
  expect(post).toHaveBeenCalledTimes(1);
  expect(shown().at(-1)).toMatchObject({ serverId: 9, messageStatus: 'sent' });
  expect([pending(), failed()]).toEqual([[], []]);
});

it('sends a message again with the same ID when the response is lost', async () => {
  post.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  post.mockImplementation(async (_token, _room, { clientUuid }) => ({ message: stored(9, clientUuid) }));
  await untilGivenUp(send());
  // Both posts must bear one ID, since this is how the server can tell a repetition from a second
  // message with the same text.
  const [first, second] = post.mock.calls.map(([, , { clientUuid }]) => clientUuid);
  expect([second, shown().at(-1)?.messageStatus, failed()]).toEqual([first, 'sent', []]);
});

it('waits as long as a busy server asks for, then sends the message', async () => {
  // The 90 s are longer than the 62 s that `untilGivenUp` allows, so this test moves the clock
  // itself. At 89 s there has been one post and the message is still "sending"; one second later
  // the second post goes out.
  post.mockRejectedValueOnce({ status: 429, retryAfterMs: 90_000 });
  post.mockImplementation(async (_token, _room, { clientUuid }) => ({ message: stored(9, clientUuid) }));
  const sending = send();
  await vi.advanceTimersByTimeAsync(89_000);
  expect([post.mock.calls.length, shown().at(-1)?.messageStatus]).toEqual([1, 'sending']);
  await vi.advanceTimersByTimeAsync(1000);
  expect([await sending, shown().at(-1)?.messageStatus]).toEqual([true, 'sent']);
});

it('when the computer wakes from sleep, marks unsent messages as failed instead of sending them', async () => {
  const item = { localId: '1', fileName: 'a.txt', fileSize: 1, mimeType: 'text/plain', mediaType: 'file' } as const;
  const uploaded = { ...item, progress: 100, status: 'uploaded' as const, mediaId: 20 };
  vi.spyOn(uploads, 'uploadChatMediaAsync').mockReturnValue(async () => {
    await new Promise((resolve) => setTimeout(resolve, 3000));
    return { mediaIds: [20], items: [uploaded] };
  });
  // Any post after the first would succeed, so a message sent after waking would show up in the
  // call count.
  post.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue({ status: 'queued' });
  const sending = [send({ message: 'Lunch today?' }), send({ message: 'At one?' })];
  sending.push(send({ message: 'There', chatId: 'G6', teamId: 6, attachments: [file('a.txt')] }));
  // After half a second each message is at a different point: the first waits for its retry, the
  // second waits for the first, and the one to G6 is still uploading for 3 s.
  await vi.advanceTimersByTimeAsync(500);
  // Moves the clock by 21 days without firing timers, as sleep does. The timers run only
  // afterwards and find messages that are far too old, so none of the three may be posted any
  // more.
  vi.setSystemTime(Date.now() + 21 * 86_400_000);
  await vi.advanceTimersByTimeAsync(60_000);
  await Promise.all(sending);
  expect(post).toHaveBeenCalledTimes(1);
  expect(failed().map(({ msgObj }) => msgObj.message)).toEqual(['Lunch today?', 'At one?']);
  const [elsewhere] = getState().failedMessages.failedMessagesChats.G6 ?? [];
  expect(elsewhere?.funcArgs).toMatchObject({ message: 'There', attachments: [{ name: 'a.txt' }] });
});

it('if the server refuses to create the room for a first message, shows the reason and marks the message as failed', async () => {
  const roomOfChat = vi.fn().mockRejectedValue(new TypeError('Failed to fetch'));
  // The chat has no `teamId`, so a room must be obtained before anything can be posted. The outer
  // function creates the action and the mock is what gets dispatched, so each of its calls is one
  // attempt.
  vi.spyOn(lateBound, 'getChatsActions').mockReturnValue({
    ...lateBound.getChatsActions(),
    roomOfChat: () => roomOfChat,
  } as never);
  dispatch(addChats({ P9: { ...aChat(), id: 'P9', teamId: null, messageIds: [] } }));
  const sending = send({ chatId: 'P9', teamId: null, isGroupChat: false, attachments: [file('a.txt')] });
  // Lost responses are repeated for the first 5 s. The refusal that follows is final and ends the
  // attempts.
  await vi.advanceTimersByTimeAsync(5000);
  const refused = { status: 403, error: { code: 'forbidden', message: 'They take no messages.' } };
  roomOfChat.mockRejectedValue(refused);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await sending).toBe(true);
  expect(roomOfChat.mock.calls.length).toBeGreaterThan(2);
  const [entry] = getState().failedMessages.failedMessagesChats.P9 ?? [];
  expect(entry?.funcArgs).toMatchObject({ message: 'Hi', attachments: [{ name: 'a.txt' }] });
  expect(selectNotice(getState())?.message).toBe('They take no messages.');
  // Text and file are kept with the failed message only. If they were in the draft as well, the
  // user could send them twice.
  expect(getState().chats.byId.get('P9')?.messageBody).toBeFalsy();
});

it.each([
  [300, '@[Isabel Moss](mention:8) can you come'],
  [6000, '@isa can you come'],
])(
  'replaces a typed name with a mention only if the user list loads within five seconds (here: %i ms)',
  async (loadMs, body) => {
    const people = { users: [{ id: 8, name: 'Isabel Moss' }] };
    const loadPeople = () => new Promise((resolve) => setTimeout(() => resolve(people), loadMs));
    vi.spyOn(chatService, 'mentionableUsers').mockImplementation(loadPeople as never);
    post.mockImplementation(async (_token, _room, { clientUuid, body: text }) => ({
      message: stored(9, clientUuid, text),
    }));
    const both = [send({ message: '@isa can you come', awaitedMention: '@isa' }), send({ message: 'and bring cake' })];
    // Neither message waits for the user list before it is shown, and the first appears as it was
    // typed. The second must still not reach the server earlier, which the last line checks.
    expect(shown().map(({ message }) => message)).toEqual(['Before', '@isa can you come', 'and bring cake']);
    await vi.advanceTimersByTimeAsync(7000);
    await Promise.all(both);
    expect(post.mock.calls.map(([, , message]) => message.body)).toEqual([body, 'and bring cake']);
  },
);

it('the next message waits for the retry of a failed one, but no longer than ten seconds for a slow response', async () => {
  const order: string[] = [];
  post.mockImplementation(async (_token, _room, { body }) => {
    order.push(body);
    // Only the very first post fails. Its retry follows after about a second, and "Two" and "Slow"
    // come right behind it. "Elsewhere" belongs to another chat and doesn't wait for any of them.
    if (order.length === 1) throw new TypeError('Failed to fetch');
    if (body === 'Slow') await new Promise((resolve) => setTimeout(resolve, 55_000));
    return { status: 'queued' };
  });
  for (const message of ['One', 'Two', 'Slow', 'Four']) void send({ message });
  void send({ message: 'Elsewhere', chatId: 'G6', teamId: 6 });
  // "Slow" starts at about 1 s, so the ten seconds that "Four" waits end at about 11 s: it is not
  // there at 10 s, but is at 11.5 s, long before the response to "Slow".
  await vi.advanceTimersByTimeAsync(10_000);
  expect(order).toEqual(['One', 'Elsewhere', 'One', 'Two', 'Slow']);
  await vi.advanceTimersByTimeAsync(1500);
  expect(order.at(-1)).toBe('Four');
});

it('if a request hangs during an outage, the next message waits for it even when the network is back, to keep the order', async () => {
  let isThere = false;
  vi.stubGlobal('fetch', async () => (isThere ? Response.json({}) : Response.error()));
  // This request never settles. The ten-second limit from the previous test must not let "Two"
  // pass here: 85 s later, 60 of them with a working network, there is still only the one post.
  post.mockReturnValue(new Promise(() => {}));
  for (const message of ['One', 'Two']) void send({ message });
  await vi.advanceTimersByTimeAsync(25_000);
  isThere = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(post).toHaveBeenCalledOnce();
});

it('holds messages back while the server is down, then sends them in order', async () => {
  // An empty response is what a post would get during the outage. The messages must not even try,
  // so the count stays at zero for the whole minute.
  post.mockImplementation(async () => (KV.isServerDown ? undefined : { status: 'queued' }));
  KV.isServerDown = true;
  for (const message of ['One', 'Two', 'Three']) void send({ message });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(post).not.toHaveBeenCalled();
  KV.isServerDown = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(post.mock.calls.map(([, , { body }]) => body)).toEqual(['One', 'Two', 'Three']);
  // Now the server doesn't come back. Holding back has an end, and the message is marked as failed
  // instead of waiting forever.
  KV.isServerDown = true;
  void send();
  await vi.advanceTimersByTimeAsync(620_000);
  expect(shown().at(-1)).toMatchObject({ isSendFailed: true });
});

it('sends messages in order after a short outage, and marks them as failed after a long one', async () => {
  let isThere = false;
  const arrived: string[] = [];
  vi.stubGlobal('fetch', async () => (isThere ? Response.json({}) : Response.error()));
  post.mockImplementation(async (_token, _room, { body }) => {
    // The mock takes the place of the real request, so it reports by itself whether the server has
    // answered.
    noteResponse(isThere);
    if (!isThere) throw new TypeError('Failed to fetch');
    arrived.push(body);
    return { status: 'queued' };
  });
  for (const message of ['One', 'Two', 'Three']) {
    void send({ message });
    await vi.advanceTimersByTimeAsync(20_000);
  }
  // "One" is 540 s old when the server returns and is still sent, with the others behind it in
  // order. "Late" meets an outage of 680 s below and has failed by its end.
  await vi.advanceTimersByTimeAsync(480_000);
  isThere = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(arrived).toEqual(['One', 'Two', 'Three']);
  isThere = false;
  void send({ message: 'Late' });
  await vi.advanceTimersByTimeAsync(680_000);
  expect(failed().map(({ msgObj }) => msgObj.message)).toContain('Late');
});

it('puts a failed message back into the composer once, and sends it again with the same ID', async () => {
  post.mockRejectedValue(new TypeError('Failed to fetch'));
  await untilGivenUp(send({ ackType: 'R' }));
  const [first] = pending();
  // The local copy's ID is also the key of the entry in the list of failed messages. The first
  // return removes that entry, so the second finds nothing and the text isn't inserted twice.
  const key = first?.optimisticId ?? '';
  expect(await dispatch(returnFailedMessage('G5', key))).toBe(true);
  expect(await dispatch(returnFailedMessage('G5', key))).toBe(false);
  expect(getState().chats.byId.get('G5')?.messageBody).toBe('Hi');
  // Opening the chat turns the message's read receipt setting on again, but only the first time.
  const isReadReceipt = ['G6', 'G5', 'G5'].map((chatId) => {
    dispatch(cleanData(chatId));
    return getState().sendBar.isReadReceipt;
  });
  expect(isReadReceipt).toEqual([false, true, false]);
  expect([shown().length, pending(), failed()]).toEqual([1, [], []]);
  // Text and files are the same as before, so the earlier ID is used again. The missing `ackType`
  // makes no difference, because only text and files are compared. The new local copy can be
  // deleted by the old key for the same reason.
  await untilGivenUp(send());
  expect(pending()[0]?.clientUuid).toBe(first?.clientUuid);
  await dispatch(deleteMessagesAsync(5, [key]));
  expect([shown().length, pending(), failed()]).toEqual([1, [], []]);
});

it('when the upload of a file is interrupted, sends neither the text nor the other files', async () => {
  // Within this test `announce` is the spy on `createMedia`, not the imported function. The first
  // file fails, so the second is never announced, and the failed message keeps the text and both
  // files for another try.
  const announce = vi.spyOn(chatService, 'createMedia').mockRejectedValue(new TypeError('Failed to fetch'));
  const attachments = [file('plan.txt'), file('map.txt')];
  void send({ attachments });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(post).not.toHaveBeenCalled();
  expect(announce.mock.calls.map(([, , { originalFilename }]) => originalFilename)).not.toContain('map.txt');
  expect(failed()).toMatchObject([{ funcArgs: { message: 'Hi', attachments } }]);
});

it('does not send a message from a restricted user, or with a refused file type', async () => {
  // False means that the message was turned away before a local copy was made. That is why
  // "Before" is still the only message at the end.
  expect(await send({ attachments: [file('a.exe')] })).toBe(false);
  dispatch(addUpdatePeopleData({ id: 7, name: 'Ann', isRestricted: true } as Person));
  expect(await send()).toBe(false);
  expect(post).not.toHaveBeenCalled();
  expect(shown()).toHaveLength(1);
});

it('when the user is removed from a room, moves unsent messages to the drafts view and stops sending them', async () => {
  const { roomDeleted } = (await import('../../realtime/TarnisRealtimeActions')).TarnisRealtimeActions;
  const refused = { status: 403, error: { code: 'forbidden', message: 'No.' } };
  // The first message is refused and has failed. The second loses its response and is waiting for
  // its retry when the user is removed, and there is also an unfinished draft. All three must be
  // kept.
  post.mockRejectedValueOnce(refused).mockRejectedValue(new TypeError('Failed to fetch'));
  await send({ message: 'Refused' });
  const waiting = send({ message: 'On its way' });
  // Lets the second post go out before the room disappears, without reaching its retry.
  await vi.advanceTimersByTimeAsync(0);
  dispatch(setMessageBody('Half a thought', 'G5'));
  dispatch(roomDeleted({ roomId: 5 }));
  expect([pending(), failed(), getState().pendingMessages.G5]).toEqual([[], [], []]);
  const words = () => leftRooms.all(selectAccountKey(getState()) ?? '').map(({ body }) => body);
  // Oldest message first and the draft last, in the order they were written.
  expect(words()).toEqual(['Refused\nOn its way\nHalf a thought']);
  await untilGivenUp(waiting);
  // One post for each message: the retry that was still due has been dropped.
  expect(post).toHaveBeenCalledTimes(2);
  // Simulates a message whose file was still uploading when the user was removed from the room.
  await dispatch(sendWritten({ chatId: 'G5', teamId: 5, message: 'Late', items: [] }));
  expect(words()).toEqual(['Refused\nOn its way\nHalf a thought\nLate']);
  expect([getState().chats.byId.has('G5'), pending()]).toEqual([false, []]);
  // Normally this starts a search for unconfirmed messages. None are left, so the history of the
  // lost room must not be requested.
  void dispatch(announce('roomListStale'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(list).not.toHaveBeenCalled();
});

it('if the server refuses access to one chat, closes it, and still marks a message to another chat as sent', async () => {
  dispatch(addChats({ G6: { ...aChat(), id: 'G6', teamId: 6 } }));
  // Both messages are refused and marked as failed, but they stay tracked, so the search below
  // still looks for them.
  post.mockRejectedValue({ status: 403, error: { code: 'forbidden' } });
  for (const room of [5, 6]) await send({ chatId: `G${room}`, teamId: room, message: `To ${room}` });
  const [, second] = pending();
  const closed = { status: 403, error: { code: 'forbidden' } };
  list.mockImplementation(async (_token, room) => {
    if (room === 5) throw closed;
    // The server has the message to G6 after all, under the ID of the second send. That must clear
    // the failed state, even though the request for room 5 is refused in the same round.
    return { messages: [{ ...stored(9, second?.clientUuid, 'To 6'), room_id: 6 }] };
  });
  // The refused history alone doesn't close the chat; the room itself is asked for too and is
  // refused as well. The text written there then moves to the drafts of left rooms.
  vi.spyOn(chatService, 'getRoom').mockRejectedValue(closed);
  void dispatch(announce('roomListStale'));
  await vi.advanceTimersByTimeAsync(1000);
  expect([pending(), getState().chats.byId.has('G5')]).toEqual([[], false]);
  expect(leftRooms.all(selectAccountKey(getState()) ?? '')).toMatchObject([{ roomId: 5, body: 'To 5' }]);
});
