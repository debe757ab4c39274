/*
 * Runs the real worker code in the test process, against an in-memory IndexedDB. `send` plays the
 * page by calling the worker's `onmessage`, and `posted` collects everything that the worker sends
 * back. The handler returns before its work is done, so the tests wait until a reply or a database
 * change appears, or advance fake timers. The worker module is loaded once and its state outlives
 * a test, while the stores and `posted` are emptied before each one.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openMessengerDb } from '../messengerDb';

const posted: Array<{ type: string; payload?: unknown }> = [];
Object.assign(globalThis, { postMessage: (message: (typeof posted)[number]) => posted.push(message) });
// Loading the module installs `globalThis.onmessage`. A static import would be hoisted above the
// replacement of `postMessage`.
await import('./chatHistoryWorker');

/**
 * Lets the tests fill and inspect the stores without going through the worker's messages.
 */
const db = await openMessengerDb(() => {});
const send = (type: string, payload?: unknown) =>
  (globalThis.onmessage as (event: unknown) => void)({ data: { type, payload } });
const chat = (id: string, messages: unknown[] = []) => ({ id, messages, isGroupChat: true, teamId: 1, userId: null });
const reactionsOf = async (id: string) => (await db.get('chatHistoryStore', id))?.messages[0]?.reactions;

beforeEach(async () => {
  // Empties the array in place, because the replaced `postMessage` keeps pushing to this same one.
  posted.length = 0;
  for (const store of db.objectStoreNames) await db.clear(store);
});
// Runs after a failed test too, so fake timers can't stall the `vi.waitFor` calls of the next one.
afterEach(() => vi.useRealTimers());

it('when many changes to a cached chat arrive at the same time, applies all of them', async () => {
  send('HISTORY_SET_DATA', { ...chat('G1', [{ id: 'm0' }]), peopleData: { 7: { name: 'Ann' } } });
  for (let number = 1; number <= 20; number++) {
    send('HISTORY_SET_CACHEDATA', { id: 'G1', messages: [{ id: `m${number}` }], downside: true });
  }
  send('HISTORY_SET_DELETECACHEDATA', { id: 'G1', deletedMessageIds: ['m3'] });
  send('HISTORY_SET_UPDATEMESSAGEID', { id: 'G1', oldMessageId: 'm20', newMessageId: 'sent' });
  send('HISTORY_GET_DATA', { id: 'G1' });
  // History requests run in order, so the reply to the last one reflects all the changes before
  // it.
  await vi.waitFor(() => expect(posted).toHaveLength(1));
  const messages = (posted[0]?.payload as { messages: Array<{ id: string }> } | undefined)?.messages;
  // m0 and the 20 added messages make 21, and deleting m3 leaves 20. The last one, m20, has become
  // "sent".
  expect(messages).toHaveLength(20);
  expect(messages?.at(-1)?.id).toBe('sent');
});

it('adds new messages to a long cached chat without writing the whole chat each time, and loses none', async () => {
  const written = vi.spyOn(IDBObjectStore.prototype, 'put');
  const bytesOf = async (length: number) => {
    const messages = Array.from({ length }, (_, index) => ({ id: `m${index}` }));
    send('HISTORY_SET_DATA', { ...chat(`G${length}`, messages), peopleData: {} });
    // The first write holds the whole chat. It must be finished before the counter is cleared, or
    // it would count as part of the additions.
    await vi.waitFor(async () => expect(await db.get('chatHistoryStore', `G${length}`)).toBeTruthy());
    written.mockClear();
    for (let number = 0; number < 200; number += 1) {
      send('HISTORY_SET_CACHEDATA', { id: `G${length}`, messages: [{ id: `n${number}` }], downside: true });
    }
    send('HISTORY_GET_DATA', { id: `G${length}` });
    await vi.waitFor(() => expect(posted).toHaveLength(1));
    // Taking the reply out of `posted` lets the next call of `bytesOf` wait for a length of 1
    // again.
    const { messages: kept } = (posted.pop() as { payload: { messages: unknown[] } }).payload;
    expect([kept.length, kept.at(-1)]).toEqual([length + 200, { id: 'n199' }]);
    return written.mock.calls.reduce((sum, [record]) => sum + JSON.stringify(record).length, 0);
  };
  // Both chats receive the same 200 messages. If each addition rewrote the chat, the chat with
  // 5000 messages would cost far more than twice as much as the one with 50.
  expect(await bytesOf(5000)).toBeLessThan(2 * (await bytesOf(50)));
  written.mockRestore();
});

it('deletes a cached message by its server ID', async () => {
  // The ID to delete is given only as `deletedServerId`. The pending message has no server ID and
  // must survive.
  const messages = [{ id: '1_5_76', serverId: 76 }, { id: '1_6_77', serverId: 77 }, { id: 'pending_1' }];
  await db.put('chatHistoryStore', { ...chat('G1'), messages, date: 1 });
  send('HISTORY_SET_DELETECACHEDATA', { id: 'G1', deletedMessageIds: [], deletedServerId: 76 });
  await vi.waitFor(async () =>
    expect((await db.get('chatHistoryStore', 'G1'))?.messages.map(({ id }) => id)).toEqual(['1_6_77', 'pending_1']),
  );
});

it('when the cache has too many chats, removes the oldest one, and the people who appear only there', async () => {
  for (let number = 0; number <= 100; number++) {
    // The dates fall from 1000 to 900, so G100 is the oldest chat although it is written last.
    await db.put('chatHistoryStore', { ...chat(`G${number}`), messages: [], date: 1000 - number });
  }
  await db.put('peopleCacheStore', { id: '1', data: {}, convList: ['G100'] });
  await db.put('peopleCacheStore', { id: '2', data: {}, convList: ['G100', 'G5'] });
  send('HISTORY_SET_DATA', { ...chat('new'), peopleData: {} });
  await vi.waitFor(async () => expect(await db.get('chatHistoryStore', 'new')).toBeTruthy());
  expect(posted.find(({ type }) => type === 'HISTORYCHATDELETE')?.payload).toBe('G100');
  // Person 1 appeared only in G100 and is gone. Person 2 stays, with G100 taken off the list.
  expect((await db.getAll('peopleCacheStore')).map(({ id, convList }) => [id, convList])).toEqual([['2', ['G5']]]);
});

it('asks only once per session for a profile photo that the server refuses', async () => {
  vi.useFakeTimers();
  const fetched = vi.fn(async (_url: string) => new Response('', { status: 403 }));
  vi.stubGlobal('fetch', fetched);
  const ask = async (sessionId: string) => {
    send('IMAGE_CACHE_SET_DATA', { key: 'p8', url: 'https://t/ann', type: 'profile', sessionId });
    // One second is well over the 100 ms interval of the profile queue, so a queued request has
    // been fetched by then.
    await vi.advanceTimersByTimeAsync(1000);
  };
  for (const session of ['one', 'one', 'two']) await ask(session);
  // The second request of session "one" is dropped, because the queue remembers the refused URL
  // with its session. Session "two" may try again.
  expect(fetched).toHaveBeenCalledTimes(2);
});

it('adds a reaction at its configured position, and removes the user’s other reactions if only one is allowed', async () => {
  const message = {
    id: 'm',
    reactions: [
      { key: 'a', user_ids: [1] },
      { key: 'b', user_ids: [1, 2] },
    ],
  };
  await db.put('chatHistoryStore', { ...chat('G1'), messages: [message], date: 1 });
  // The user ID is a string here but a number in the stored reactions and in the second change.
  // Both forms must mean the same user.
  const change = {
    id: 'G1',
    messageID: 'm',
    reaction: 'c',
    userId: '1',
    reactionsConfig: [{ key: 'a' }, { key: 'c' }],
  };
  send('HISTORY_SET_UPDATEMESSAGEADDREACTION', change);
  // The configuration places c after a. The reaction b isn't configured and ends up behind them.
  await vi.waitFor(async () => expect((await reactionsOf('G1'))?.map(({ key }) => key)).toEqual(['a', 'c', 'b']));
  send('HISTORY_SET_UPDATEMESSAGEADDREACTION', { ...change, reaction: 'b', userId: 1, reactionLimitPerUser: true });
  // User 1 was the only one with a and c, so both disappear when b becomes the user's single
  // reaction.
  await vi.waitFor(async () => expect((await reactionsOf('G1'))?.map(({ key }) => key)).toEqual(['b']));
});

it('requests a missing image once, and an image with a server error four times', async () => {
  vi.useFakeTimers();
  // Fixes the waits before the retries at 7.5, 15 and 22.5 seconds. Together they take 45 seconds,
  // well within the 120 that the test lets pass.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const fetched = vi.fn(async (url: string) => new Response('', { status: url.includes('gone') ? 404 : 500 }));
  vi.stubGlobal('fetch', fetched);
  const ask = (url: string) => send('IMAGE_CACHE_SET_DATA', { key: url, url, type: 'attachment' });
  ask('https://t/gone');
  // Ignored, because the first request with this key is still in the queue.
  ask('https://t/gone');
  ask('https://t/broken?X-Amz-Signature=1');
  await vi.advanceTimersByTimeAsync(120_000);
  // A retry normally adds a parameter to the address. Here the address must stay unchanged,
  // because a signed one is valid only as it was signed.
  expect(fetched.mock.calls.map(([url]) => url)).toEqual([
    'https://t/gone',
    ...Array(4).fill('https://t/broken?X-Amz-Signature=1'),
  ]);
});
