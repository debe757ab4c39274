/*
 * Tests that confirmations, charts and forms, and cited files reach the client as they should.
 * `ask` sends a question, waits for the answer, and converts its metadata with the renderer's own
 * function, so a test fails if server and client disagree about the format. All tests share one
 * tenant, whose company has the apps for chat, assistant and drive.
 */
import { expect, test, vi } from 'vitest';
import { toAskAiTurnExtras } from '../renderer/askAi/records/toAskAiTurnExtras';
import { companies } from './seed';
import { signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const [acme] = companies;
const tenant = tenantForTests({
  seed: [{ ...(acme as (typeof companies)[0]), apps: { chat: true, ask_ai: true, drive: true } }],
});
const base = '/api/v1/ask_ai';

async function ask(send: Awaited<ReturnType<typeof signInTo>>, message: string) {
  const { body: asked } = await send(`POST ${base}/messages`, { message });
  // The answer may come after the request has returned. As long as the last message is still the
  // user's, `expect` throws and `waitFor` tries again.
  return vi.waitFor(
    async () => {
      const { body } = await send(`GET ${base}/conversations/${asked.conversation_id}/messages`);
      expect(body.messages.at(-1).role).toBe('assistant');
      return toAskAiTurnExtras(body.messages.at(-1).metadata);
    },
    { timeout: 5000, interval: 200 },
  );
}

test('an action of the assistant runs only once, and only after the user who asked for it has confirmed it', async () => {
  const send = await signInTo(tenant);
  const lena = await signInTo(
    tenant,
    tenant.accounts.find(({ name }) => name === 'Lena Fischer'),
  );
  const { confirmation } = await ask(send, 'Forget everything about me');
  const known = async () => (await send(`GET ${base}/memory`)).body.facts.length;
  const decision = { confirmation_id: confirmation?.confirmationId, approved: true };
  // Somebody else's confirmation is answered as if the action didn't exist, and must not use it
  // up: the user's own confirmation still has to work below.
  expect((await lena(`POST ${base}/confirm_tool`, decision)).status).toBe(404);
  // This also shows that there were facts to forget; otherwise the 0 below would prove nothing.
  expect(await known()).toBeGreaterThan(0);
  expect((await send(`POST ${base}/confirm_tool`, decision)).status).toBe(200);
  expect(await known()).toBe(0);
  // The same decision a second time is refused, and the error tells the client that trying again
  // is pointless.
  expect((await send(`POST ${base}/confirm_tool`, decision)).body.error.details.terminal).toBe(true);
  const { current_conversation: conversation } = (await send(`GET ${base}/settings`)).body;
  const { messages } = (await send(`GET ${base}/conversations/${conversation.id}/messages`)).body;
  // The proposal is now second to last, because the result was added as a message of its own. The
  // client must no longer offer it for confirmation.
  expect(toAskAiTurnExtras(messages.at(-2).metadata).confirmation?.resolved).toBe('expired');
  expect(messages.at(-1).content).toContain('forgotten');
});

test('the client can show the charts, tables and forms in the assistant’s answers', async () => {
  const send = await signInTo(tenant);
  // A chart is listed by its chart type, other components by their own type. This is why "bar" and
  // "line" stand next to "data_table" below.
  const kinds = async (question: string) =>
    (await ask(send, question)).uiResponse?.components?.map(({ type, chart_type: chart }) => chart ?? type);
  expect(await kinds('Show me a dashboard')).toEqual(
    expect.arrayContaining(['metric_list', 'bar', 'line', 'data_table']),
  );
  expect(await kinds('Show me a form')).toContain('form_collector');
});

test('the assistant cites files in the drive, but only those that the user can open', async () => {
  const question = 'What does it say about snow in December?';
  const sourcesFor = async (name: string) => {
    const send = await signInTo(
      tenant,
      tenant.accounts.find((account) => account.name === name),
    );
    return (await ask(send, question)).provenance?.sources ?? [];
  };
  // The ids in the link depend on the seed, so only its form is checked.
  const link = expect.stringMatching(/^\/apps\/drive\/drives\/\d+\/items\/\d+$/);
  const file = { title: 'Winter.docx', href: link, excerpt: 'Snow from December on.' };
  // Both users ask the same question. That Robin gets the file proves that the question finds it,
  // so its absence for Lena comes from her access and not from a poor match.
  expect(await sourcesFor('Robin Hale')).toContainEqual(expect.objectContaining(file));
  expect((await sourcesFor('Lena Fischer')).map(({ title }) => title)).not.toContain('Winter.docx');
});
