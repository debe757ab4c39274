/*
 * Tests the chat API from the outside: two signed-in users, robin and lena, send requests, and the
 * tests compare what each of them gets back. Both sessions and the tenant are created once and
 * shared, so a test has to expect messages and rooms from the tests before it. Many tests find a
 * room by name first and then build their requests from its path. Tests about delayed work replace
 * setTimeout and advance the time by hand.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Send, signInTo, type TestResponse } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const tenant = tenantForTests();
let robin: Send;
let lena: Send;

beforeAll(async () => {
  robin = await signInTo(tenant);
  lena = await signInTo(tenant, tenant.accounts[1]);
});
// Some tests replace setTimeout. Restoring it here, and not at the end of those tests, also works
// when one of them fails halfway.
afterEach(() => {
  vi.useRealTimers();
});

const CHAT = '/api/v1/chat';
/**
 * Combines the status and the error code, so that one comparison checks both. The code is
 * undefined when the response has no error.
 */
const code = (response: TestResponse) => [response.status, response.body.error?.code];
const ids = (response: TestResponse) => response.body.messages.map((message: { id: number }) => message.id);

/**
 * Takes the first search result. When nothing is found, this doesn't fail: `id` is undefined,
 * which the test about restoring a chat relies on.
 */
async function findRoom(send: Send, name: string) {
  const { rooms } = (await send(`GET ${CHAT}/rooms?q=${encodeURIComponent(name)}`)).body;
  return { ...rooms[0], path: `${CHAT}/rooms/${rooms[0]?.id}` };
}

test('a long message history can be loaded page by page without gaps or duplicates', async () => {
  const { path } = await findRoom(robin, 'standup');
  const newest = await robin(`GET ${path}/messages?limit=100`);
  const all = ids(newest);
  // `all[0]` is the oldest message loaded so far, and each older page is put in front of it. With
  // 250 messages, the pages have 100, 100 and 50 messages.
  for (let more = newest.body.has_more; more; ) {
    const older = await robin(`GET ${path}/messages?limit=100&before_id=${all[0]}`);
    all.unshift(...ids(older));
    more = older.body.has_more;
  }
  expect(all).toHaveLength(250);
  // The Set drops repeated ids and the sort puts them in ascending order, so the comparison fails
  // if an id came twice or in the wrong place. The length above reveals gaps.
  expect(all).toEqual([...new Set(all)].sort((one, other) => Number(one) - Number(other)));

  const around = ids(await robin(`GET ${path}/messages?limit=10&around_id=${all[100]}`));
  // Ten messages around index 100 are the indexes 96 to 105: four older ones, the message itself
  // and five newer ones.
  expect(around).toEqual(all.slice(96, 106));
  // `after_id` excludes the message itself, so the result starts at index 101.
  expect(ids(await robin(`GET ${path}/messages?limit=3&after_id=${all[100]}`))).toEqual(all.slice(101, 104));
});

test('opening a room clears its unread count, unless mark_read is false', async () => {
  const { path, unread_count: unread } = await findRoom(robin, 'Lena');
  expect(unread).toBe(2);
  await robin(`GET ${path}/messages?mark_read=false`);
  expect((await findRoom(robin, 'Lena')).unread_count).toBe(2);
  await robin(`GET ${path}/messages`);
  expect((await findRoom(robin, 'Lena')).unread_count).toBe(0);
  const { body } = await robin(`GET ${path}/messages`);
  // The second newest message is marked, and the newest one after it becomes unread too. That
  // makes 2 again.
  await robin(`POST ${path}/messages/${body.messages.at(-2).id}/mark_unread`, {});
  expect((await findRoom(robin, 'Lena')).unread_count).toBe(2);
});

test('a link preview appears after the message was sent, and only the message’s author can remove it', async () => {
  // Only setTimeout is replaced. Date and the other timers stay real, so the requests in between
  // can still complete.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const { path } = await findRoom(robin, 'Lena');
  const { message } = (await robin(`POST ${path}/messages`, { body: 'See https://acme.example/new-tents.' })).body;
  const preview = async () => (await lena(`GET ${path}/messages/${message.id}`)).body.message.link_preview;
  // The preview is still missing here because a timer adds it. The timer can't fire until the test
  // advances the time.
  expect(await preview()).toBeNull();
  vi.advanceTimersByTime(1000);
  expect(await preview()).toMatchObject({ title: 'New tents' });
  // Lena can read the message but didn't write it. The preview has to survive her attempt, so that
  // Robin's request below has something to remove.
  expect((await lena(`DELETE ${path}/messages/${message.id}/link_preview`)).status).toBe(403);
  await robin(`DELETE ${path}/messages/${message.id}/link_preview`);
  expect(await preview()).toBeNull();
});

test('a message that the client sends twice is stored only once', async () => {
  const { path } = await findRoom(robin, 'Lena');
  // Both requests carry the same `client_uuid`, by which the repetition can be recognized. The
  // second response returns the id of the message that already exists.
  const message = { body: 'Only once', client_uuid: 'b2c1' };
  const first = await robin(`POST ${path}/messages`, message);
  const second = await robin(`POST ${path}/messages`, message);
  expect(second.body.message.id).toBe(first.body.message.id);
  // Checks the stored messages from Lena's side too, because equal ids in the responses wouldn't
  // rule out a second entry in the room.
  expect(ids(await lena(`GET ${path}/messages`)).filter((id: number) => id === first.body.message.id)).toHaveLength(1);
});

test('a reply in a thread appears as unread in the list of threads, but not in the room', async () => {
  const { path } = await findRoom(lena, 'product-launch');
  const root = (await lena(`POST ${path}/messages`, { body: 'Any news?' })).body.message;
  const reply = { body: 'Tomorrow', parent_message_id: root.id, in_thread: true };
  const replied = (await robin(`POST ${path}/messages`, reply)).body.message;
  // `threads=true` keeps the reply out of the room's messages even though `include_thread_replies`
  // is set. Without it, the same request returns the reply.
  expect(ids(await lena(`GET ${path}/messages?include_thread_replies=true&threads=true`))).not.toContain(replied.id);
  expect(ids(await lena(`GET ${path}/messages?include_thread_replies=true`))).toContain(replied.id);
  expect((await lena(`GET ${CHAT}/threads`)).body.threads[0]).toMatchObject({ reply_count: 1, unread: 1 });
  // Loading the thread is what marks its replies as read. Loading the room's messages above left
  // the count at 1.
  await lena(`GET ${path}/messages/${root.id}/thread`);
  expect((await lena(`GET ${CHAT}/threads`)).body.threads[0].unread).toBe(0);
});

test('a message with a read receipt hides its text until the reader confirms it', async () => {
  const { path } = await findRoom(robin, 'Lena');
  const { message } = (await robin(`POST ${path}/messages`, { body: 'The code is 7', ack_type: 'read_receipt' })).body;
  // The author gets the full text in the response. Only the reader's copy is masked.
  expect(message.body).toBe('The code is 7');
  const read = async () => (await lena(`GET ${path}/messages/${message.id}`)).body.message;
  // The text is removed from the response itself, so a client can't show it by ignoring
  // `body_masked`.
  expect(await read()).toMatchObject({ body: '', body_masked: true });
  await lena(`POST ${path}/messages/${message.id}/acknowledge`, {});
  expect(await read()).toMatchObject({ body: 'The code is 7', body_masked: false, is_acked: true });
  const report = (await robin(`GET ${path}/messages/${message.id}/acknowledgements`)).body;
  expect(report.acknowledged.map((person: { name: string }) => person.name)).toEqual(['Lena Fischer']);
});

test('changing a vote in a poll replaces the first vote', async () => {
  const { path } = await findRoom(robin, 'product-launch');
  const poll = { question: 'Which colour?', options: ['Green', 'Orange'], allow_multiple: false };
  const { message } = (await robin(`POST ${path}/polls`, poll)).body;
  // A vote sends the complete choice, not a single addition. This is why Robin's second call
  // replaces the first.
  const vote = (send: Send, ...choice: number[]) =>
    send(`POST ${path}/polls/${message.poll.id}/vote`, { option_indexes: choice });
  await vote(robin, 0);
  await vote(robin, 1);
  // Robin moved from option 0 to option 1 and Lena chose option 1, which gives 0 and 2 votes. If
  // the first vote had been kept, option 0 would still have 1.
  expect((await vote(lena, 1)).body.poll).toMatchObject({ options: [{ votes: 0 }, { votes: 2 }], my_votes: [1] });
  // Two options at once are invalid because the poll was created with `allow_multiple: false`.
  expect(code(await vote(lena, 0, 1))).toEqual([422, 'validation_error']);
  // Lena may vote but not close the poll. Robin, who created it, closes it in the next step, and
  // later votes get an error code of their own.
  expect(code(await lena(`POST ${path}/polls/${message.poll.id}/close`, {}))).toEqual([403, 'forbidden']);
  await robin(`POST ${path}/polls/${message.poll.id}/close`, {});
  expect(code(await vote(lena, 0))).toEqual([422, 'poll_closed']);
});

test('a scheduled message is sent at its time', async () => {
  const { path } = await findRoom(robin, 'Lena');
  // The timers must be replaced before the message is planned, because a real timer that is
  // already running wouldn't react to advanceTimersByTime.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const plan = { body: 'In a minute', send_at: new Date(Date.now() + 60_000).toISOString() };
  const planned = async () => (await robin(`GET ${path}/scheduled_messages`)).body.scheduled_messages;
  await robin(`POST ${path}/scheduled_messages`, plan);
  expect(await planned()).toMatchObject([{ body: 'In a minute' }]);
  // Date keeps running, so slightly less than 60,000 ms remain when the request arrives. Advancing
  // by the full minute is therefore enough.
  vi.advanceTimersByTime(60_000);
  expect((await lena(`GET ${path}/messages`)).body.messages.at(-1).body).toBe('In a minute');
  expect(await planned()).toEqual([]);
});

test('a scheduled message fails when its author can no longer write in the room', async () => {
  const { room } = (await robin(`POST ${CHAT}/start_chat`, { selected_user_ids: [2, 3], name: 'Short-lived' })).body;
  const path = `${CHAT}/rooms/${room.id}`;
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const plan = { body: 'Too late', send_at: new Date(Date.now() + 60_000).toISOString() };
  // Lena has to plan the message while she may still write. The same request is rejected at the
  // end of the test, after the permission has changed.
  await lena(`POST ${path}/scheduled_messages`, plan);
  await robin(`PATCH ${path}`, { im_permission: 'G' });
  vi.advanceTimersByTime(60_000);
  const { scheduled_messages: planned } = (await lena(`GET ${path}/scheduled_messages`)).body;
  // A failed message stays in the list with its status and error, whereas a message that was sent
  // disappears from it.
  expect(planned).toMatchObject([{ status: 'failed', error: expect.stringContaining('can’t send') }]);
  // Sending by hand checks the permission again, so it can't be used to get around the failure.
  expect(code(await lena(`POST ${CHAT}/scheduled_messages/${planned[0].id}/send_now`, {}))).toEqual([403, 'forbidden']);
  expect(code(await lena(`POST ${path}/scheduled_messages`, plan))).toEqual([403, 'forbidden']);
  expect((await robin(`GET ${path}/messages`)).body.messages.map(({ body }: { body: string }) => body)).toEqual([]);
});

test('when a channel has the members of a directory group, users can’t add or remove anyone', async () => {
  const { groups } = (await robin(`GET ${CHAT}/channels/groups?q=`)).body;
  const draft = { room_type: 'channel', name: 'all-of-them', is_public: false, recipient_group_id: groups[0].id };
  const { room } = (await robin(`POST ${CHAT}/rooms`, draft)).body;
  const members = (await robin(`GET ${CHAT}/rooms/${room.id}/members`)).body;
  // Members have two ids: POST takes the `user_id` of a person, while the path of DELETE takes the
  // `id` of the membership.
  const other = members.find((each: { user_id: number }) => each.user_id !== members[0].user_id);
  expect(room.can_add_members).toBe(false);
  expect(code(await robin(`POST ${CHAT}/rooms/${room.id}/members`, { user_ids: [2] }))).toEqual([403, 'forbidden']);
  expect(code(await robin(`DELETE ${CHAT}/rooms/${room.id}/members/${other.id}`))).toEqual([403, 'forbidden']);
});

test('search results and the list of mentions hide a message’s text until the reader confirms the message', async () => {
  const { path } = await findRoom(robin, 'Lena');
  const found = async () => (await lena(`GET ${CHAT}/search?q=wombat`)).body.results.length;
  const excerpt = async () => (await lena(`GET ${CHAT}/mentions`)).body.mentions[0].body_excerpt;
  const asked = { body: 'A wombat, @here!', ack_type: 'read_receipt' };
  const { message } = (await robin(`POST ${path}/messages`, asked)).body;
  // The mention is already listed before Lena confirms, but with an empty excerpt. The search
  // finds nothing at all, since even a match would reveal that the word occurs.
  expect([await found(), await excerpt()]).toEqual([0, '']);
  await lena(`POST ${path}/messages/${message.id}/acknowledge`, {});
  expect([await found(), await excerpt()]).toEqual([1, 'A wombat, @here!']);
});

test.each([
  ['Lena Fischer, lena@acme.example, Head of Product', ['Lena Fischer']],
  ['Lena Fischer\tBerlin', ['Lena Fischer']],
  [
    'lena@acme.example, Noah, Priya Raghunathan, Amara',
    ['Lena Fischer', 'Noah Lindqvist', 'Priya Raghunathan', 'Amara Okafor'],
  ],
  ['lena@acme.example noah@acme.example', ['Lena Fischer', 'Noah Lindqvist']],
  ['Lena Fischer\tNoah Lindqvist', ['Lena Fischer', 'Noah Lindqvist']],
])('importing a list finds every person in this line: %s', async (content, names) => {
  const { rows } = (await robin(`POST ${CHAT}/member_imports`, { content })).body;
  // A row without a person gives undefined, so text that was wrongly taken for another entry makes
  // the comparison fail.
  expect(rows.map(({ person }: { person?: { name: string } }) => person?.name)).toEqual(names);
});

test('a former colleague can’t be copied from another channel', async () => {
  const { id } = await findRoom(robin, 'everybody');
  // The former colleague still gets a row, marked as unavailable, instead of being left out
  // silently.
  const { rows } = (await robin(`POST ${CHAT}/member_imports`, { from_room_id: id })).body;
  const unavailable = rows.filter(({ status }: { status: string }) => status === 'unavailable');
  expect(unavailable.map(({ person }: { person: { name: string } }) => person.name)).toEqual(['Oliver Penn']);
});

test('files can be uploaded to a signed URL, but not after the URL was changed', async () => {
  const { path } = await findRoom(robin, 'Lena');
  // This text has 20 bytes in UTF-8, which is the total in the content-range header below.
  const bytes = new TextEncoder().encode('{"kept": "as it is"}');
  const file = { media_type: 'file', mime_type: 'application/json', original_filename: 'plan a&b.json' };
  const created = (await robin(`POST ${path}/media`, { ...file, file_size_bytes: bytes.length })).body;
  const complete = () => robin(`PATCH ${path}/media/${created.media.id}/complete`, {});
  // Creating the entry only reserves it. It can't be completed until the bytes have arrived at the
  // signed URL.
  expect(code(await complete())).toEqual([422, 'upload_missing']);

  const put = (address: string) =>
    fetch(address, { method: 'PUT', body: bytes, headers: { 'content-type': file.mime_type } });
  // One additional parameter is enough to make the URL invalid. The unchanged URL still works
  // afterwards, so the failed attempt doesn't use it up.
  expect((await put(`${created.upload_url}&tsp=1`)).status).toBe(403);
  expect((await put(created.upload_url)).status).toBe(200);
  const { url } = (await complete()).body.media;
  expect(await fetch(url).then((response) => response.text())).toBe('{"kept": "as it is"}');
  // Both ends of a range count: bytes 2 to 5 are the four letters of "kept", after the brace and
  // the quotation mark.
  const part = await fetch(url, { headers: { range: 'bytes=2-5' } });
  expect([part.status, part.headers.get('content-range'), await part.text()]).toEqual([206, 'bytes 2-5/20', 'kept']);

  // A message needs no text when it has a file. The file name keeps its space and its "&".
  const sent = (await robin(`POST ${path}/messages`, { media_ids: [created.media.id] })).body.message;
  expect(sent.attachments[0]).toMatchObject({ filename: 'plan a&b.json', processing_status: 'ready' });
});

test('the chat rejects requests without permission and requests with invalid data', async () => {
  const launch = await findRoom(robin, 'product-launch');
  const fair = await findRoom(robin, 'Trade fair');
  const archived = await findRoom(robin, 'spring-catalogue');
  const page = (await robin(`GET ${launch.path}/messages`)).body;
  const theirs = page.messages.find((message: { user_name: string }) => message.user_name !== 'Robin Hale');
  // The requests start while this array is built, so they can overlap and mustn't depend on each
  // other's results. Lena gets 403 for the messages of a room she isn't allowed to read, but 404
  // when she asks for it as a channel. The last case shows that a misspelt parameter is an error
  // and isn't ignored.
  const cases: [Promise<TestResponse>, number, string][] = [
    [lena(`GET ${fair.path}/messages`), 403, 'forbidden'],
    [lena(`GET ${CHAT}/channels/${fair.id}`), 404, 'room_not_found'],
    [lena(`PATCH ${launch.path}`, { name: 'mine' }), 403, 'forbidden'],
    [robin(`GET ${CHAT}/rooms/99999`), 404, 'room_not_found'],
    [robin(`GET ${launch.path}/messages/99999`), 404, 'message_not_found'],
    [robin(`PUT ${launch.path}/messages/${theirs.id}`, { body: 'not my words' }), 403, 'forbidden'],
    [robin(`POST ${archived.path}/messages`, { body: 'hello?' }), 403, 'room_archived'],
    [robin(`POST ${launch.path}/messages`, { body: 'x', ack_type: 'important' }), 422, 'ack_not_allowed_in_channel'],
    [robin(`POST ${launch.path}/messages`, { body: '  ' }), 422, 'validation_error'],
    [robin(`POST ${launch.path}/messages`, { text: 'misspelt' }), 422, 'validation_error'],
    [robin(`GET ${launch.path}/messages?beforeId=3`), 422, 'validation_error'],
  ];
  for (const [response, status, reason] of cases) expect(code(await response)).toEqual([status, reason]);
});

test('a chat that was deleted for everyone can be restored', async () => {
  const people = { selected_user_ids: [2, 3], name: 'Surprise party' };
  const { room } = (await robin(`POST ${CHAT}/start_chat`, people)).body;
  await robin(`DELETE ${CHAT}/rooms/${room.id}?for_all=true`);
  // The search by Lena, who didn't delete the chat, shows that it is gone for the others too.
  expect((await findRoom(lena, 'Surprise')).id).toBeUndefined();
  const { deleted_rooms: deleted } = (await robin(`GET ${CHAT}/deleted_rooms`)).body;
  expect(deleted[0]).toMatchObject({ id: room.id, can_restore: true });
  await robin(`POST ${CHAT}/deleted_rooms/${room.id}/restore`, {});
  // The chat comes back with its old id, so paths that contain the id work again.
  expect((await findRoom(lena, 'Surprise')).id).toBe(room.id);
});

test('only admins can change a group’s photo, and channel names must be unique', async () => {
  const { room } = (await robin(`POST ${CHAT}/start_chat`, { selected_user_ids: [2, 5, 6] })).body;
  // A function, so that each request gets a form of its own.
  const photo = () => {
    const form = new FormData();
    form.set('photo', new File(['png'], 'team.png', { type: 'image/png' }));
    return form;
  };
  expect(code(await lena(`PUT ${CHAT}/rooms/${room.id}`, photo()))).toEqual([403, 'forbidden']);
  await robin(`PUT ${CHAT}/rooms/${room.id}`, photo());
  const { image_url: address } = (await lena(`GET ${CHAT}/rooms/${room.id}`)).body.room;
  // The address is absolute, but the client expects a path. The body is the content of the
  // uploaded file, which shows that Robin's photo was stored.
  expect((await robin(`GET ${new URL(address).pathname}`)).body).toBe('png');
  // The existing channel is found as "product-launch" in other tests, so neither capital letters
  // nor a space make a name different.
  const taken = { selected_user_ids: [2, 5], name: 'Product Launch' };
  expect(code(await robin(`POST ${CHAT}/start_chat`, taken))).toEqual([422, 'name_taken']);
});

test('a problem report with a file is stored only once, even if the client sends it twice', async () => {
  const form = new FormData();
  form.set('file', new File(['log'], 'app.log', { type: 'text/plain' }));
  const uploaded = await robin('POST /api/issue_reports/upload_file', form);
  // `success` is split off because the remaining fields are passed on unchanged as the attachment
  // of the report.
  const { success, ...attachment } = uploaded.body;
  expect(success).toBe(true);
  const report = {
    title: 'Desktop Crash: it stops',
    description: 'It stops.',
    category: 'bug',
    priority: 'high',
    issue_url: 'vuzirodez-desktop://title-bar/report-issue',
    category_data: { platform: 'desktop', help_kind: 'problem' },
    technical_context: {
      userAgent: 'x',
      appVersion: '1',
      osVersion: 'Linux 6',
      consoleErrors: [],
      jsErrors: [],
      networkErrors: [],
      unhandledPromiseRejections: [],
    },
    attachments: [attachment],
  };
  const first = await robin('POST /api/issue_reports', report);
  // The report contains no id from the client, so the repetition has to be recognized by its
  // content. The response points to the issue that was created first.
  const second = await robin('POST /api/issue_reports', report);
  expect(second.body).toEqual({ issue_id: first.body.issue_id, duplicate_submission: true });
});
