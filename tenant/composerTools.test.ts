/*
 * Tests GIF search and the escalation of important messages with HTTP requests to one shared mock
 * server. The second test follows an escalation through its states: created with the message,
 * refused for another backup person, cancelled, set again, and carried out when its time is over.
 */
import { expect, test, vi } from 'vitest';
import { toEscalation } from '../renderer/server/chatAdapters/messageExtras';
import { requester, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const tenant = tenantForTests();
const chat = '/api/v1/chat';

test('users can search for GIFs and load them', async () => {
  const open = requester(tenant.address);
  const send = await signInTo(tenant);
  const { klipy } = (await send(`GET ${chat}/config`)).body;
  // Keeps only the path of the configured address, because `open` is already bound to the tenant's
  // address.
  const path = `${new URL(klipy.base_url).pathname}/${klipy.api_key}/gifs`;
  const page = (await open(`GET ${path}/search?q=party&page=1&per_page=3&format_filter=gif`)).body;
  expect(page.data).toMatchObject({ current_page: 1, has_next: true });
  const { url } = page.data.data[0].file.md.gif;
  const image = await open(`GET ${new URL(url).pathname}`);
  expect(image.status).toBe(200);
  expect((await open('GET /md/none.gif')).status).toBe(404);
});

test('when an important message isn’t confirmed in time, its backup person is notified', async () => {
  const send = await signInTo(tenant);
  const { rooms } = (await send(`GET ${chat}/rooms`)).body;
  const group = rooms.find(({ name }: { name: string }) => name === 'Trade fair Munich').id;
  // Accepts both shapes of the response: an object with `members`, or the bare list.
  const members =
    (await send(`GET ${chat}/rooms/${group}/members`)).body.members ??
    (await send(`GET ${chat}/rooms/${group}/members`)).body;
  const inside = members.map((each: { user_id: number }) => each.user_id);
  // Leaves out the members, so that `results[0]` is somebody outside the group.
  const { results } = (await send(`GET ${chat}/users/search?exclude_ids=${inside.join(',')}`)).body;
  const body = {
    body: 'Read this',
    ack_type: 'important',
    escalate_to_user_id: results[0].id,
    escalate_after_minutes: 60,
  };
  const { message } = (await send(`POST ${chat}/rooms/${group}/messages`, body)).body;
  expect(toEscalation(message.escalation)).toMatchObject({ state: 'pending', waitLabel: '1 hour', canCancel: true });

  const path = `${chat}/rooms/${group}/messages/${message.id}`;
  // `inside[1]` belongs to the group, and such a backup person is rejected with 422.
  const change = { escalate_to_user_id: inside[1], escalate_after_minutes: 60 };
  expect((await send(`PUT ${path}/escalation`, change)).status).toBe(422);
  expect((await send(`DELETE ${path}/escalation`)).body).toEqual({ escalation: null });
  expect((await send(`GET ${path}`)).body.message.escalation).toBeNull();

  // Has to come before the PUT, so that the escalation's timer is created on the fake clock.
  // Advancing by 60 × 60,000 ms then covers the full 60 minutes at once.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await send(`PUT ${path}/escalation`, { escalate_to_user_id: results[0].id, escalate_after_minutes: 60 });
  vi.advanceTimersByTime(60 * 60_000);
  vi.useRealTimers();
  const told = await send(`POST ${chat}/start_chat`, { selected_user_ids: [results[0].id] });
  const { messages } = (await send(`GET ${chat}/rooms/${told.body.room.id}/messages`)).body;
  expect(messages.at(-1).body).toContain('Read this');
});
