// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { mentionableChannels } from './channels';
import { listMessages, readOneMessage } from './messages';
import { fakeServer } from './testRequests';

const message = (id: number) => ({ id, room_id: 7, body: `Message ${id}` });

// Each row holds a response body, the IDs expected from it and the expected `hasMore`. A plain
// list carries no paging fields, so `hasMore` is undefined for it, not false. The last row checks
// that an entry with a null ID is kept in its place, not filtered out.
it.each([
  ['a page', { messages: [message(1)], has_more: true, oldest_message_id: 1 }, [1], true],
  ['a plain list', [message(1), message(2)], [1, 2], undefined],
  ['a list with an invalid message', [message(1), { id: null }], [1, null], undefined],
])('returns the messages of a room when the server sends %s', async (_name, body, ids, hasMore) => {
  fakeServer({ body });
  const page = await listMessages('t', 7);
  expect(page?.messages.map(({ id }) => id)).toEqual(ids);
  expect(page?.hasMore).toBe(hasMore);
});

it('returns undefined if the response lacks the messages of a room, and rejects with the HTTP status if the request fails', async () => {
  // Two responses cover three calls. The first is a success without `messages`, which must give
  // undefined, and both later calls have to see the 404.
  fakeServer({ body: { has_more: false } }, { status: 404, body: { error: { code: 'not_found' } } });
  await expect(listMessages('t', 7)).resolves.toBeUndefined();
  await expect(listMessages('t', 7)).rejects.toMatchObject({ status: 404 });
  await expect(mentionableChannels('t', 'x')).rejects.toMatchObject({ status: 404 });
});

it.each([
  ['needs only one request if the server returns that message', [{ body: { message: message(9) } }], 9, 1],
  [
    'searches the messages around it if the server returns another one',
    [{ body: { message: message(8) } }, { body: [message(8), message(9)] }],
    9,
    2,
  ],
  ['searches the messages around it if the first request fails', [{ status: 500 }, { body: [message(9)] }], 9, 2],
  ['returns null if it does not exist', [{ status: 404, body: { error: { code: 'message_not_found' } } }], null, 1],
  ['returns null if it is not among the messages around it', [{ body: {} }, { body: [message(8)] }], null, 2],
])('when a single message is requested, %s', async (_name, responses, id, requests) => {
  const sent = fakeServer(...responses);
  // A null result makes `?.id` undefined, so `?? null` is needed to match the null in the rows.
  expect((await readOneMessage('t', 7, '9'))?.id ?? null).toBe(id);
  expect(sent).toHaveLength(requests);
  // Two requests mean that the fallback ran. Its query must contain `mark_read=false`, or looking
  // up a message could change the room's read state.
  if (requests === 2) {
    expect(sent[1]?.line).toBe('GET /rooms/7/messages?around_id=9&limit=2&include_thread_replies=true&mark_read=false');
  }
});

it('sends no request for an invalid message ID', async () => {
  // `Number('local')` is NaN, so `readOneMessage` returns before it contacts the server.
  const sent = fakeServer();
  await expect(readOneMessage('t', 7, 'local')).resolves.toBeNull();
  expect(sent).toEqual([]);
});
