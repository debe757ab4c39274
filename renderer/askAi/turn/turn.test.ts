// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { hydrateAskAi } from '../loaders/hydrateAskAi';
import { submitAskAiFormAsync } from '../panel/actions/submitAskAiFormAsync';
import { retryAskAiTurnAsync } from '../panel/conversationThunks';
import * as conversations from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { openAskAiPage } from '../testAskAi';
import { ensureAskAiCable } from './askAiCable';
import { askAiChatVerb } from './askAiChatVerb';
import { cancelAskAiStreamAsync } from './cancelAskAiStreamAsync';
import { sendAskAiQuestionAsync } from './sendAskAiQuestionAsync';

let page: ReturnType<typeof openAskAiPage>;
const askAi = () => store.getState().askAi;
const last = () => askAi().messages.at(-1);
/**
 * Doesn't wait for the send, because the clock is fake and each test has to advance it with
 * `pass`.
 */
const ask = (question: string, options = {}) => void store.dispatch(sendAskAiQuestionAsync(question, options));
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  // `requestAnimationFrame` is not in this list, so on the fake clock, buffered text is sure to
  // appear only through the 100 ms timer that `bufferAnswerText` sets beside the frame.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  page = openAskAiPage();
});
afterEach(async () => {
  page.signOut();
  // Gives leftover timers five seconds to run out on the fake clock, so that they don't reach into
  // the next test.
  await pass(5000);
  vi.useRealTimers();
});

it('the assistant’s answer arrives with its sources, followed by suggested questions', async () => {
  ask('Who printed the posters?');
  await pass(400);
  // The pattern is case-sensitive. It accepts the server's own wording, but not the fallback key
  // `ask_ai_progress_searching`.
  expect(askAi()).toMatchObject({ status: 'streaming', statusText: expect.stringMatching(/Searching|Reading/) });
  await pass(5000);
  expect(askAi().status).toBe('idle');
  // `toMatchObject` compares the length of arrays, so this expects exactly two suggested
  // questions, whatever their text.
  expect(last()).toMatchObject({ partial: false, followUps: [{ kind: 'follow_up' }, { kind: 'follow_up' }] });
  expect(last()?.content).toContain('The posters are printed');
  expect(last()?.citations?.length).toBeGreaterThan(0);
  expect(askAi().threads.length).toBeGreaterThan(0);
});

it('the user can cancel an answer at any time, even before the server has confirmed the question', async () => {
  ask('A full report, please');
  await pass(2500);
  expect(last()?.content).not.toBe('');
  // The clock has to move while the cancel runs. Awaiting the cancel alone could wait forever for
  // a fake timer.
  await Promise.all([store.dispatch(cancelAskAiStreamAsync()), pass(100)]);
  const { content } = last() ?? {};
  expect(askAi()).toMatchObject({ status: 'idle', error: null });
  // Leaves 20 seconds for late parts of the answer. The text must still be what it was right after
  // the cancel.
  await pass(20_000);
  expect(last()).toMatchObject({ content, partial: false });
  expect(askAi().threads[0]?.title).toBe('A full report, please');

  // Holding the request keeps `accepted` false, so the cancel only marks the turn. After the
  // release, `sendAskAiQuestionAsync` sees the mark and cancels the answer on the server.
  const held = page.holdBack('/ask_ai/messages');
  ask('A full report, please');
  await Promise.all([held.arrived, pass(10)]);
  void store.dispatch(cancelAskAiStreamAsync());
  expect(askAi().statusText).toBe('ask_ai_stopping');
  held.release();
  await pass(20_000);
  expect(askAi()).toMatchObject({ status: 'idle', error: null });
  expect(last()).toMatchObject({ role: 'user' });
});

it('the answer stops growing as soon as the user cancels it, even if the request is slow', async () => {
  ask('A full report, please');
  await pass(2500);
  // This promise never settles, so the turn stays current and the code after the request never
  // runs. The text has to stop growing without the server's reply.
  vi.spyOn(conversations, 'cancelAskAiStream').mockReturnValueOnce(new Promise(() => {}));
  void store.dispatch(cancelAskAiStreamAsync());
  // Read after the dispatch, because the cancel first displays the buffered text, which happens
  // synchronously.
  const { content } = last() ?? {};
  await pass(1000);
  expect([last()?.content, askAi().statusText]).toEqual([content, 'ask_ai_stopping']);
});

it('after a lost connection, the answer continues without a gap, or an error appears if the connection can’t be restored', async () => {
  const shown = new Set<string>();
  ask('A full report, please');
  await pass(2500);
  page.tenant.isReachable = false;
  page.tenant.dropPushConnections();
  await pass(1000);
  page.tenant.isReachable = true;
  // Takes a sample of the text every 200 ms for 30 seconds, which makes 150 samples.
  for (let waited = 0; waited < 30_000; waited += 200) {
    shown.add(last()?.content ?? '');
    await pass(200);
  }
  expect(askAi().status).toBe('idle');
  const whole = last()?.content ?? '';
  expect(whole.length).toBeGreaterThan(1000);
  // Each sample must be the beginning of the final text. A lost or repeated part in the middle
  // would break this.
  for (const text of shown) expect(whole.startsWith(text)).toBe(true);

  // This time the server stays unreachable, so the app has to give up. The text received so far
  // must remain next to the error.
  ask('A full report, please');
  await pass(2500);
  page.tenant.isReachable = false;
  page.tenant.dropPushConnections();
  await pass(60_000);
  expect(askAi()).toMatchObject({ status: 'error', error: 'ask_ai_connection_lost' });
  expect(last()?.content).not.toBe('');
  page.tenant.isReachable = true;
});

it('shows the assistant’s complete answer even if the connection stops delivering events', async () => {
  ask('Who printed the posters?');
  await pass(400);
  page.tenant.deafenPushConnections();
  await pass(20_000);
  expect(askAi()).toMatchObject({ status: 'idle', unreadConversationIds: [askAi().conversationId] });
  expect(last()).toMatchObject({ partial: false, turnId: expect.any(String), citations: [{}] });
  expect(last()?.content).toContain('The posters are printed');
});

it('does not mistake the response to a form for the answer to the last question', async () => {
  ask('Show me a form');
  await pass(6000);
  const form = last()?.uiResponse?.components?.at(-1);
  const inputId = /input_id=(.+)/.exec(String(form?.submit_url))?.[1];
  ask('A full report, please');
  await pass(2500);
  // The form's response is held back while the connection drops. A form sent through
  // `sendBesideAskAiTurn` sets `hasOtherAnswers`, which makes `readFinishedAnswerAsync` return
  // null instead of taking the last message for the report.
  const held = page.holdBack('/playbook');
  void store.dispatch(submitAskAiFormAsync(1, '1', { inputId, data: { team: 'Ann' } }));
  await Promise.all([held.arrived, pass(10)]);
  page.tenant.dropPushConnections();
  await pass(8000);
  // Messages 0 and 1 are the first question and its form, 2 asks for the report, and 3 is the
  // report.
  expect(askAi().messages[3]?.content).not.toContain('Thank you');
  held.release();
  await pass(30_000);
  expect(askAi().messages[3]?.content).toContain('## 1.');
});

it('opens a new connection for the next question when the previous connection was lost and its token has expired', async () => {
  await Promise.all([store.dispatch(ensureAskAiCable()), pass(100)]);
  await pass(650_000);
  page.tenant.dropPushConnections();
  await pass(60_000);
  ask('A full report, please');
  await pass(3000);
  expect(askAi().status).toBe('streaming');
  // The question contains no `#`, so this can only be a heading of the report that came through
  // the new connection.
  expect(last()?.content).toContain('#');
});

it('shows the reason when the server refuses to answer a question', async () => {
  // Calls the service directly, so the 100 questions use up the allowance without starting a turn
  // in the store. The question below is the first to go through the thunk.
  for (let used = 0; used < 100; used++) {
    void conversations.sendAskAiMessage(page.token, { message: 'Tent?' });
    await pass(5);
  }
  ask('One more?');
  await pass(3000);
  // The error holds the server's own sentence instead of a text key such as `ask_ai_send_failed`.
  expect(askAi()).toMatchObject({ status: 'error', error: expect.stringContaining('used all of your questions') });
});

it('ignores the answer to a question that was asked before a new chat was started', async () => {
  const held = page.holdBack('/ask_ai/messages');
  ask('Who printed the posters?');
  await Promise.all([held.arrived, pass(10)]);
  store.dispatch(askAiActions.askAiNewChatStarted());
  const next = page.holdBack('/ask_ai/messages');
  ask('When do the doors open?');
  await Promise.all([next.arrived, pass(10)]);
  // The old response arrives while the second question is still waiting. Its turn is no longer the
  // current one, so `isLive` is false and its conversation ID is not entered into the new chat.
  held.release();
  await pass(100);
  next.release();
  await pass(6000);
  expect(askAi()).toMatchObject({ status: 'idle', error: null });
  expect(askAi().messages).toMatchObject([
    { content: 'When do the doors open?' },
    { content: expect.stringContaining('We open the doors at nine') },
  ]);
});

/** Signs the user in again after a question, and delays the messages of this conversation until `release` is called. */
async function returnToLateMessages() {
  ask('Who printed the posters?');
  await pass(6000);
  page.signOut();
  page.signIn('Ann');
  const held = page.holdBack('/messages?');
  void store.dispatch(hydrateAskAi());
  await Promise.all([held.arrived, pass(100)]);
  return held;
}

it('loads the earlier messages of a conversation even if the user asks a question before they arrive', async () => {
  const held = await returnToLateMessages();
  // The earlier messages are still loading, so this turn starts with `lacksHistory`, and they are
  // requested again after the answer.
  ask('When do the doors open?');
  held.release();
  // The suggested questions arrive before this response, which is then ignored.
  const late = page.holdBack('/messages?');
  await Promise.all([late.arrived, pass(10_000)]);
  late.release();
  await pass(1000);
  // The earlier pair must come before the new one, and the late response must not remove the
  // suggested questions.
  expect(askAi().messages).toMatchObject([
    { content: 'Who printed the posters?' },
    { content: expect.stringContaining('The posters are printed') },
    { content: 'When do the doors open?' },
    { content: expect.stringContaining('We open the doors at nine'), followUps: [{}, {}] },
  ]);
});

it('loads the earlier messages of a conversation even if the user has to retry a question that they asked before these arrived', async () => {
  await returnToLateMessages();
  page.tenant.isReachable = false;
  ask('When do the doors open?');
  await pass(100);
  expect(askAi().status).toBe('error');
  page.tenant.isReachable = true;
  // The failed question got no answer, so the history is still missing. `beginAskAiTurn` carries
  // `lacksHistory` over from it, as the conversation is the same.
  void store.dispatch(retryAskAiTurnAsync());
  await pass(10_000);
  // Two earlier messages, the question and its answer. The failed attempt must not leave a second
  // copy of the question.
  expect(askAi().messages).toHaveLength(4);
});

it('shows an answer that was finished during an outage, even if the user asks something else instead of retrying', async () => {
  ask('A full report, please');
  await pass(2500);
  page.tenant.isReachable = false;
  page.tenant.dropPushConnections();
  await pass(60_000);
  expect(askAi().status).toBe('error');
  const received = last()?.content ?? '';
  page.tenant.isReachable = true;
  // The last turn was accepted and ended with `ask_ai_connection_lost`, so the new turn starts
  // with `lacksHistory`. Loading the history after its answer also brings the rest of the report.
  ask('When do the doors open?');
  await pass(10_000);
  expect(askAi().messages).toHaveLength(4);
  expect(askAi().messages[1]?.content.length).toBeGreaterThan(received.length);
});

it('while the assistant summarises a chat, saves another question about this chat for later, but not the same one', async () => {
  await Promise.all([store.dispatch(hydrateAskAi()), pass(100)]);
  const roomId = [...page.tenant.company.rooms.keys()][0] ?? 0;
  const summarize = (question: string) =>
    store.dispatch(askAiChatVerb({ verb: 'summarize', roomId, threadRootId: null, question }));
  summarize('A recap of the posters');
  await pass(100);
  // The same question is already being answered, so it is dropped and nothing is held.
  summarize('A recap of the posters');
  expect(askAi().heldChatVerb).toBeNull();
  summarize('A recap of the tent');
  // The task waits together with its draft. `takeVerb` uses it only if the question that is sent
  // equals this text exactly.
  expect(askAi()).toMatchObject({
    seedDraft: 'A recap of the tent',
    heldChatVerb: { question: 'A recap of the tent' },
  });
});

it('shows an answer that was requested before the page was reloaded', async () => {
  ask('A full report, please');
  await pass(2500);
  // Signing out and in again takes the place of a reload. The answer was not finished by then, so
  // at first only the question is shown.
  page.signOut();
  page.signIn('Ann');
  void store.dispatch(hydrateAskAi());
  await pass(500);
  expect(askAi().messages).toMatchObject([{ role: 'user' }]);
  await pass(30_000);
  expect(askAi().messages).toMatchObject([{ role: 'user' }, { content: expect.stringContaining('## 1.') }]);
});
