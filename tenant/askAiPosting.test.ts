/*
 * Tests through the HTTP API that a summary can be posted only in the chat it describes, and that
 * a remembered fact lasts until it is deleted. The user is signed in to a tenant whose company has
 * chat and the assistant.
 */
import { expect, test } from 'vitest';
import { companies } from './seed';
import { signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const [acme] = companies;
const tenant = tenantForTests({ seed: [{ ...(acme as (typeof companies)[0]), apps: { chat: true, ask_ai: true } }] });
const base = '/api/v1/ask_ai';

test('the assistant’s summary of a chat can be posted once, and only in that chat', async () => {
  const send = await signInTo(tenant);
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  // The user may write in both rooms, so a refusal in the second one can't be due to missing
  // rights there.
  const [room, other] = rooms.filter(({ can_send_im: canSend }: { can_send_im: boolean }) => canSend);
  const ask = async (verb?: string) => {
    const body = { message: 'What happened here?', chat_context: { room_id: room.id, verb } };
    const { conversation_id: id } = (await send(`POST ${base}/messages`, body)).body;
    // The first message is the user's question, so only the answers remain.
    const answers = async () => (await send(`GET ${base}/conversations/${id}/messages`)).body.messages.slice(1);
    await expect.poll(async () => (await answers()).length, { timeout: 5000 }).toBe(1);
    // Returns a function that loads the answer anew, because its metadata changes once it is
    // posted.
    return async () => (await answers())[0];
  };
  const post = (roomId: number, turn: string) =>
    send(`POST /api/v1/chat/rooms/${roomId}/ask_ai/post_answer`, { turn_id: turn });
  // The second answer is asked for without a verb. It belongs to the right room, but isn't a
  // summary, so posting it must fail as well.
  const [summary, plain] = await Promise.all([ask('summarize'), ask()]);
  const { metadata, content } = await summary();
  expect((await post(other.id, metadata.turn_id)).status).toBe(404);
  expect((await post(room.id, (await plain()).metadata.turn_id)).status).toBe(404);
  // Posting again also reports success. Only the count below shows that no second message was
  // written.
  for (let time = 0; time < 2; time++) expect((await post(room.id, metadata.turn_id)).body.success).toBe(true);
  const { messages } = (await send(`GET /api/v1/chat/rooms/${room.id}/messages`)).body;
  // The posted message lacks the citation marks such as [1], so they are removed from the answer
  // before the two are compared.
  expect(messages.filter(({ body }: { body: string }) => body === content.replace(/\s*\[\d\]/g, ''))).toHaveLength(1);
  expect((await summary()).metadata.chat_action.posted).toBe(true);
});

test('the assistant remembers a fact until the user deletes it', async () => {
  const send = await signInTo(tenant);
  const facts = async () => (await send(`GET ${base}/memory?q=oat`)).body.facts;
  await send(`POST ${base}/messages`, { message: 'Remember that I take oat milk' });
  // The search for "oat" finds the fact, which is stored without the words "Remember that".
  const [fact] = await facts();
  expect(fact.content).toBe('I take oat milk');
  await send(`DELETE ${base}/memory/${fact.id}`);
  expect(await facts()).toEqual([]);
});
