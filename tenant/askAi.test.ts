/*
 * Tests the assistant's conversations, saved answers, chat search and attachments by sending
 * requests to a tenant with sample data. The tests share one tenant object, and each signs in for
 * itself. Answers arrive after the request that asks for them has returned, so tests that read an
 * answer poll the conversation until it is there. IDs and tokens from one response are passed to
 * the next request, so the order of the requests within a test matters.
 */
import { expect, test, vi } from 'vitest';
import { askAiMessagesSchema, askAiSettingsSchema } from '../renderer/server/apiSchemas/askAi';
import { companies } from './seed';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const [acme] = companies;
/**
 * Replaces the whole `apps` record of the first sample company instead of merging it, so chat and
 * the assistant are the only apps listed.
 */
const tenant = tenantForTests({ seed: [{ ...(acme as (typeof companies)[0]), apps: { chat: true, ask_ai: true } }] });
const base = '/api/v1/ask_ai';

/**
 * Waits until the assistant's answer is saved, and returns the conversation. An answer is saved even when no client is
 * connected to receive it.
 */
const answeredHistory = (send: Send, path: string) =>
  vi.waitFor(
    async () => {
      const { body } = await send(`GET ${path}`);
      // Throws while the question is still the last message, which makes `vi.waitFor` ask again
      // after 200 ms, for up to 5 seconds.
      expect(body.messages.at(-1).role).toBe('assistant');
      return body;
    },
    { timeout: 5000, interval: 200 },
  );

test('the assistant cites a message from the room that the question is about, and other users can’t open the conversation', async () => {
  const send = await signInTo(tenant);
  const lena = await signInTo(
    tenant,
    tenant.accounts.find(({ name }) => name === 'Lena Fischer'),
  );
  const { body: found } = await send('GET /api/v1/chat/rooms');
  const [room] = found.rooms;
  const { body: asked } = await send(`POST ${base}/messages`, {
    message: 'What is new?',
    chat_context: { room_id: room.id },
  });
  const path = `${base}/conversations/${asked.conversation_id}`;
  const history = await answeredHistory(send, `${path}/messages`);
  askAiSettingsSchema.parse((await send(`GET ${base}/settings`)).body);
  askAiMessagesSchema.parse(history);
  const [question, answer] = history.messages;
  expect([question.content, answer.role]).toEqual(['What is new?', 'assistant']);
  const [citation] = answer.metadata.citations;
  expect(citation.room_id).toBe(room.id);
  // Searches for the first 12 characters of the cited text, to show that the citation's
  // `message_id` belongs to a message that the chat search finds too.
  const { results } = (await send(`GET /api/v1/chat/search?q=${encodeURIComponent(citation.text.slice(0, 12))}`)).body;
  expect(results.map(({ id }: { id: number }) => id)).toContain(citation.message_id);
  // Both reading and continuing the conversation must fail for Lena, even though she has the right
  // ID.
  expect((await lena(`GET ${path}/messages`)).status).toBe(404);
  expect((await lena(`POST ${base}/messages`, { message: 'Hi', conversation_id: asked.conversation_id })).status).toBe(
    404,
  );
});

test('a saved answer of the assistant stays in the list when its conversation is deleted', async () => {
  const send = await signInTo(tenant);
  const { conversation_id: id } = (await send(`POST ${base}/messages`, { message: 'Question 0' })).body;
  // Together with question 0 above, this makes 25 questions in one conversation. With their
  // answers that is 50 messages, which `per_page=100` below fits on one page.
  for (let number = 1; number < 25; number++)
    await send(`POST ${base}/messages`, { message: `Question ${number}`, conversation_id: id });
  const { messages } = await answeredHistory(send, `${base}/conversations/${id}/messages?per_page=100`);
  const answers = messages.filter(({ role }: { role: string }) => role === 'assistant');
  const save = (turn: string) => send(`POST ${base}/saved_answers`, { conversation_id: id, turn_id: turn });
  // The first answer is saved twice. The comparison below expects it only once, so a repeated save
  // must not add a row.
  for (const { metadata } of [answers[0], ...answers]) await save(metadata.turn_id);
  expect((await save('none')).status).toBe(404);
  const { body: first } = await send(`GET ${base}/saved_answers`);
  // `next_before` of the first page is the cursor for the second. After the second page it must be
  // null, because no rows are left.
  const { body: second } = await send(`GET ${base}/saved_answers?before=${first.next_before}`);
  const rows = [...first.saved_answers, ...second.saved_answers];
  // The newest saved answer comes first: place 0 holds question 24, and place 24 holds question 0.
  expect(rows.map(({ question }) => question)).toEqual(
    answers.map((_: unknown, place: number) => `Question ${24 - place}`),
  );
  expect(second.next_before).toBeNull();
  await send(`DELETE ${base}/conversations/${id}`);
  // The row outlives its conversation, and `available` tells that the conversation can't be opened
  // any more.
  expect((await send(`GET ${base}/saved_answers`)).body.saved_answers[0].available).toBe(false);
});

test('a user can turn a chat search into a conversation with the assistant', async () => {
  const send = await signInTo(tenant);
  const search = (query: string) => send('POST /api/v1/chat/ask_ai/search', { query });
  expect((await search('xyzzyplugh')).body).toEqual({ answer: null, citations: [] });
  const { carry_token: token, citations } = (await search('Who knows about the launch?')).body;
  expect(citations.length).toBeGreaterThan(0);
  const carry = (carry_token: string) => send(`POST ${base}/conversations/from_chat_search`, { carry_token });
  // A conversation can be created only with a token that a search has returned, so the invented
  // one gives 404.
  expect([(await carry('forged')).status, (await carry(token)).status]).toEqual([404, 200]);
});

test('the assistant finds a message in a group without a name that all others have left', async () => {
  const send = await signInTo(tenant);
  const { body: room } = await send('POST /api/v1/chat/rooms', { room_type: 'group', member_user_ids: [2, 3] });
  const path = `/api/v1/chat/rooms/${room.id}`;
  await send(`POST ${path}/messages`, { body: 'The xylophone is blue', client_uuid: crypto.randomUUID() });
  const { body: members } = await send(`GET ${path}/members`);
  // The path takes the `id` of the membership, which is not the `user_id` that identifies the
  // creator. Skipping the creator leaves one member, so the search must cope with a group that has
  // neither a name nor other people.
  for (const { id, user_id } of members) if (user_id !== room.created_by_id) await send(`DELETE ${path}/members/${id}`);
  const { body } = await send('POST /api/v1/chat/ask_ai/search', { query: 'xylophone' });
  expect(body.answer).toContain('The xylophone is blue');
});

test('the assistant answers from an attached file, and rejects an unknown file', async () => {
  const send = await signInTo(tenant);
  const form = new FormData();
  form.append('files[]', new File(['a,b'], 'sales.csv', { type: 'text/csv' }));
  const [file] = (await send(`POST ${base}/attachments`, form)).body.attachments;
  expect(file).toMatchObject({ filename: 'sales.csv', content_type: 'text/csv', byte_size: 3 });
  const ask = (...ids: string[]) => send(`POST ${base}/messages`, { message: '', attachment_signed_ids: ids });
  // An empty message without files is invalid (422), while an unknown file ID is not found (404).
  // With a real file, the empty message is accepted.
  expect([(await ask()).status, (await ask('gone')).status]).toEqual([422, 404]);
  const { conversation_id: id } = (await ask(file.signed_id)).body;
  const messages = async () => (await send(`GET ${base}/conversations/${id}/messages`)).body.messages;
  // The pattern matches only when there are exactly two messages, so polling continues until the
  // answer follows the question. `{}` accepts any question, and the answer must quote the file's
  // content with a citation number.
  await expect.poll(messages, { timeout: 5000 }).toMatchObject([{}, { content: expect.stringContaining('“a,b” [1]') }]);
});
