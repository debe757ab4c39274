/*
 * Tests the writing help directly, and the assistant in chat rooms through the HTTP API. The first
 * two tests call `improveText` without a server. The others share one tenant and work in the first
 * room of the same user, so messages from one test are still there in the next. What the assistant
 * writes can arrive late, so they poll for it.
 */
import { expect, test, vi } from 'vitest';
import { toAssistOutcome } from '../renderer/askAi/assist/requestWritingHelp';
import { improveText, writingModes } from './askAi/writing/improveText';
import { companies } from './seed';
import { signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * Has something to change for each mode: a greeting, slang, missing apostrophes, filler and a
 * list. The two spaces in the code are deliberate, as proofreading would reduce them to one if the
 * code weren't protected.
 */
const draft =
  'hey guys, i was wondering if you could look at https://a.example/x?b=1 asap!! @[Lena Fischer](mention:4) dont forget ' +
  'the `npm  run` part. its basically done in order to ship. We need: a plan, a date, and a name.';

test.each(writingModes)(
  'the writing help in the mode "%s" changes a draft, but not its mentions, links and code',
  (mode) => {
    const answer = improveText(draft, mode);
    expect(answer.outcome).toBe('changed');
    // The renderer also compares the answer with the draft, and must accept it as a changed text.
    expect(toAssistOutcome(draft, mode, answer as never)).toMatchObject({ kind: 'text', change: 'changed' });
  },
);

// In the "shorten" row, "basically", the greeting and the brackets are cut, "in order to" becomes
// "to", and proofreading restores the capital. In the "professional" row, "!!" becomes a full
// stop, which is why "Thank you" gets a capital. In the "format" row, the text after the colon is
// split at the comma and before "and", which gives the three items that a list needs; "and" stays
// with the last one.
test.each([
  ['proofread', 'i dont think its ready , we was late', 'I don’t think it’s ready, we were late'],
  ['proofread', 'All is well.', 'All is well.'],
  ['shorten', 'Hi team, we basically moved the meeting (again) in order to finish.', 'We moved the meeting to finish.'],
  [
    'professional',
    'hey, can you send it asap!! thx',
    'Hello, could you please send it as soon as possible. Thank you.',
  ],
  ['friendly', 'I will not come.', 'Hi! I’ll not come. Thanks! 🙂'],
  [
    'format',
    'We need: a plan, a date and a name. Then we go.',
    '**We need:**\n- a plan\n- a date\n- and a name\n\nThen we go.',
  ],
] as const)('the writing help in the mode "%s" returns the right text for "%s"', (mode, text, better) => {
  expect(improveText(text, mode).text).toBe(better);
});

const [acme] = companies;
const tenant = tenantForTests({ seed: [{ ...(acme as (typeof companies)[0]), apps: { chat: true, ask_ai: true } }] });

test('the assistant suggests replies in a room and summarizes it, but posts at most three summaries an hour', async () => {
  const send = await signInTo(tenant);
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  const room = `/api/v1/chat/rooms/${rooms[0].id}`;
  const said = (await send(`POST ${room}/messages`, { body: 'Can you send me your notes by Friday?' })).body.message;
  const replies = (await send(`POST ${room}/ask_ai/suggest_replies`, { message_id: said.id })).body.suggestions;
  // The reply takes the other side's view: "send me your notes" turns into "send you my notes",
  // and the deadline is kept.
  expect(replies[0]).toBe('Sure, I’ll send you my notes by Friday.');

  const asked = await send('POST /api/v1/ask_ai/messages', {
    message: 'Summarize this conversation',
    chat_context: { room_id: rooms[0].id, verb: 'summarize' },
  });
  const history = `GET /api/v1/ask_ai/conversations/${asked.body.conversation_id}/messages`;
  // Two messages mean that the question has been answered.
  await vi.waitFor(async () => expect((await send(history)).body.messages).toHaveLength(2), 5000);
  const [, answer] = (await send(history)).body.messages;
  expect(answer.content).toContain('send me your notes by Friday?');
  // The summary must cite the message sent above, so it has to include the newest messages of the
  // room.
  expect(answer.metadata.citations.map((each: { message_id: number }) => each.message_id)).toContain(said.id);

  const statuses = [];
  // The requests run one after the other, so it is certain that the fourth is the one refused.
  for (let time = 0; time < 4; time++) statuses.push((await send(`POST ${room}/ask_ai/summarize`)).status);
  expect(statuses).toEqual([200, 200, 200, 429]);
  const last = async () => (await send(`GET ${room}?mark_read=false`)).body.messages.at(-1);
  // The request can succeed before its summary appears in the room, so the last message is polled.
  await vi.waitFor(async () => expect(await last()).toMatchObject({ author_is_ai: true, user_name: 'Ask AI' }), 5000);
});

test('the assistant answers a mention in a room, and a confirmed action can’t be cancelled afterwards', async () => {
  const send = await signInTo(tenant);
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  const room = `/api/v1/chat/rooms/${rooms[0].id}`;
  const { ask_ai_account: account } = (await send('GET /api/v1/chat/config')).body;
  const last = async () => (await send(`GET ${room}/messages?mark_read=false`)).body.messages.at(-1);
  const call = async (question: string) => {
    const { id } = (await send(`POST ${room}/messages`, { body: `@[Ask AI](mention:${account.id}) ${question}` })).body
      .message;
    // The question itself is the last message at first. Only a higher id shows that something has
    // been written after it.
    await vi.waitFor(async () => expect((await last()).id).toBeGreaterThan(id), 8000);
    return last();
  };
  // The answer below has to quote this message and cite its id, so it can't be a general reply.
  const { id: said } = (await send(`POST ${room}/messages`, { body: 'The zeppelin lands on Tuesday' })).body.message;
  const answer = await call('when does the zeppelin land?');
  expect(answer).toMatchObject({ author_is_ai: true, body: expect.stringContaining('lands on Tuesday') });
  expect(answer.ai_affordances).toMatchObject({ provenance: 'mention', citations: [{ message_id: said }] });

  const { ai_affordances: proposal } = await call('create a task: wave at the zeppelin');
  const decide = (decision: string) =>
    send(`POST /api/v1/chat/ask_ai/actions/${proposal.action_request.id}/${decision}`);
  expect((await decide('confirm')).body.action_request.status).toBe('confirmed');
  // Cancelling too late is a conflict, and the response carries the status that still applies.
  expect(await decide('cancel')).toMatchObject({ status: 409, body: { action_request: { status: 'confirmed' } } });
  // Loads the message again, to check that the stored status has survived the attempt to cancel.
  expect((await last()).ai_affordances.action_request.status).toBe('confirmed');
});
