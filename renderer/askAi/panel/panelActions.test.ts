// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AppThunk } from '../../foundation/store/store';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { transactions } from '../../server/transactions';
import { hydrateAskAi } from '../loaders/hydrateAskAi';
import { resumeAskAiThreadAsync } from '../loaders/threadLoaders';
import { sendAskAiMessage } from '../service/conversations';
import { selectAskAiAttachments, selectAskAiUploads } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { openAskAiPage } from '../testAskAi';
import { sendAskAiQuestionAsync } from '../turn/sendAskAiQuestionAsync';
import { escalateAskAiAnswerAsync } from './actions/answerActions';
import { clearAskAiPinnedAgentAsync } from './actions/clearAskAiPinnedAgentAsync';
import { resolveAskAiConfirmationAsync } from './actions/resolveAskAiConfirmationAsync';
import { saveAskAiThreadPreferencesAsync } from './actions/saveAskAiThreadPreferencesAsync';
import { submitAskAiFormAsync } from './actions/submitAskAiFormAsync';
import { attachAskAiFilesAsync } from './attachAskAiFilesAsync';
import { sendComposedQuestion, withQuote } from './composeQuestion';
import { clearAskAiConversationAsync, retryAskAiTurnAsync, startNewAskAiChatAsync } from './conversationThunks';
import { findMatchedTurnAsync } from './findMatchedTurn';

let page: ReturnType<typeof openAskAiPage>;
const askAi = () => store.getState().askAi;
/**
 * Keeps the result type of the thunk, so that tests can await what an action resolves to.
 */
const dispatch = <Result>(thunk: AppThunk<Result>): Result => store.dispatch(thunk);
/**
 * The async variant also lets promise callbacks run between the timers, which requests with
 * several awaits need.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** Runs an action and advances the fake clock, so that its requests can finish. */
const run = async <Result>(thunk: AppThunk<Promise<Result>>): Promise<Result> => {
  // Not awaited yet, because a promise that waits for a fake timer can't settle before the clock
  // moves.
  const running = dispatch(thunk);
  await pass(100);
  return running;
};

beforeEach(() => {
  // `Date` is replaced together with the timers, so `Date.now()` agrees with the time that `pass`
  // has advanced. What is not listed, such as `queueMicrotask`, stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  page = openAskAiPage();
});
afterEach(async () => {
  // After signing out, the fake clock runs on for 5 seconds, so that timers left over from a test
  // fire before the real ones return and the next test begins.
  page.signOut();
  await pass(5000);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Creates a conversation with a finished answer and opens it. */
async function askSomething(question = 'Who printed the posters?'): Promise<string> {
  // The question goes directly to the service and not through a thunk, so the store gets its
  // messages only when the conversation is resumed below.
  const asking = sendAskAiMessage(page.token, { message: question });
  await pass(100);
  const id = (await asking)?.conversation_id as string;
  // The answer must be finished before the conversation is opened, so that tests start with
  // exactly two messages and no answer in progress.
  page.finishAnswers();
  await run(resumeAskAiThreadAsync(id));
  return id;
}

/**
 * The result has the shape of a thunk that ignores its arguments, so `run` can dispatch it and
 * advance the clock as it does for an action.
 */
const sendAskAiMessageTo = (conversationId: string, message: string) => () =>
  sendAskAiMessage(page.token, { conversationId, message });

it('keeps attached files in the order in which the user has chosen them, also when the second upload ends first', async () => {
  // Each upload stays open until its function in this list is called, so the test decides the
  // order in which the uploads end.
  const ends: (() => void)[] = [];
  vi.spyOn(transactions, 'postMultipartRequest').mockImplementation((_path, form) => {
    const { name } = form.get('files[]') as File;
    return new Promise((resolve) => {
      ends.push(() => resolve({ attachments: [{ signed_id: name, filename: name }] }));
    });
  });
  const attaching = dispatch(attachAskAiFilesAsync(['before.png', 'after.png'].map((name) => new File(['x'], name))));
  // After the reversal, `after.png` ends first. `pass(0)` lets its result reach the store before
  // the other upload ends, so a list in order of completion would be the wrong way round.
  for (const end of ends.reverse()) {
    end();
    await pass(0);
  }
  await attaching;
  expect(selectAskAiAttachments(store.getState()).map(({ filename }) => filename)).toEqual(['before.png', 'after.png']);
});

it('adds the quoted text before the question', () => {
  // The text has a Windows line break and a space at the end. Trimming removes the space, and the
  // split drops the `\r`, so exactly two clean lines get the `> ` prefix.
  const quote = { text: 'one\r\ntwo ', sourceKey: '', start: 0, end: 0, sourceText: '' };
  expect(withQuote('Why?', quote)).toBe('About this passage:\n> one\n> two\n\nWhy?');
  expect(withQuote('Why?', undefined)).toBe('Why?');
});

it('keeps the pinned agent and shows an error when the server can’t remove it', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  const agent = { label: 'People', domain: 'people' };
  store.dispatch(askAiActions.askAiPinnedAgentSet(agent));
  // Only the next delete request is rejected. The error is a plain object with a status, not an
  // `Error`.
  vi.spyOn(transactions, 'deleteRequest').mockRejectedValueOnce({ status: 403, error: 'no' });
  await run(clearAskAiPinnedAgentAsync());
  expect([askAi().pinnedAgent, toast.mock.calls]).toEqual([agent, [['something_went_wrong', 'error']]]);
});

it('resets the chosen agent when a question is sent', async () => {
  const agent = { alias: 'people', name: 'People' };
  store.dispatch(askAiActions.askAiComposerAgentSet(agent));
  dispatch(sendComposedQuestion('Who printed the posters?'));
  // Checked without advancing the clock, because the agent is reset in the same call that sends
  // the question, while the answer is still being written.
  expect(askAi()).toMatchObject({ status: 'streaming', composerAgent: null });
  await pass(6000);
  expect(askAi().messages).toMatchObject([{ role: 'user' }, { role: 'assistant', partial: false }]);
});

it('a prepared question asks for a summary, but becomes an ordinary question when its text is changed', async () => {
  const chatVerb = { verb: 'summarize' as const, roomId: 1, threadRootId: null };
  // The held task belongs to this exact question text, so the draft and the sent text below must
  // be identical to it.
  store.dispatch(askAiActions.askAiChatVerbHeld({ question: 'Summarize this', chatVerb }));
  store.dispatch(askAiActions.askAiDraftChanged({ draft: 'Summarize this' }));
  dispatch(sendComposedQuestion('Summarize this'));
  // There is no quote and no edit here, so `sendComposedQuestion` passes no task, and the held one
  // is found by the question's text.
  expect(askAi().messages[0]).toMatchObject({ content: 'Summarize this', chatVerb });
  expect(askAi()).toMatchObject({ drafts: {}, heldChatVerb: null });
  await pass(6000);

  // This draft exists before the edit begins. Sending the edited question empties the composer,
  // but the draft must survive that.
  store.dispatch(askAiActions.askAiDraftChanged({ draft: 'Not yet' }));
  store.dispatch(askAiActions.askAiQuestionEditStarted({ content: 'Summarize this', chatVerb }));
  // One word differs from the text that belongs to the task, so `verbOfEdit` returns null and an
  // ordinary question is sent.
  dispatch(sendComposedQuestion('Summarize that'));
  // `toEqual` fails if a `chatVerb` is left on the message, whereas `toMatchObject` would overlook
  // it.
  expect(askAi().messages.findLast(({ role }) => role === 'user')).toEqual({ role: 'user', content: 'Summarize that' });
  expect(askAi().questionEdits).toEqual({});
  expect(Object.values(askAi().drafts)).toEqual(['Not yet']);
});

it('ignores the response to a confirmation or form after the user has opened another conversation', async () => {
  const first = await askSomething();
  const second = await askSomething('Where is the tent?');
  const responders: ((body: object) => void)[] = [];
  // Kept before the stub takes its place, because a call to the global `fetch` inside the stub
  // would call the stub again without end.
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (address: string, request: RequestInit) => {
    // Only the confirmation and the form are held back. Other requests still go through, since the
    // test has to open another conversation meanwhile.
    if (!/confirm_tool|playbook_input/.test(address)) return fetch(address, request);
    return new Promise((resolve) => responders.push((body) => resolve(Response.json(body))));
  });
  store.dispatch(askAiActions.askAiConfirmationRequested({ confirmationId: 'c', message: 'Delete it?' }));
  const confirming = dispatch(resolveAskAiConfirmationAsync('c', true));
  // The same confirmation is answered a second time while the first request is running. With the
  // form, that still makes only 2 requests, not 3.
  void dispatch(resolveAskAiConfirmationAsync('c', true));
  const submitting = dispatch(submitAskAiFormAsync(1, 'form', { inputId: 'i', data: {} }));
  await pass(100);
  expect(responders).toHaveLength(2);
  await run(resumeAskAiThreadAsync(first));
  // The array itself is kept, so that `toBe` below also fails if a late response replaces it with
  // an equal copy.
  const { messages } = askAi();
  for (const respond of responders) respond({ text: 'Done.', success: true });
  await Promise.all([confirming, submitting, pass(100)]);
  expect(askAi()).toMatchObject({ conversationId: first });
  expect(askAi().messages).toBe(messages);
  // Makes sure that the test really switched conversations. With equal ids, the checks above would
  // prove nothing.
  expect(second).not.toBe(first);
});

it('sends an answer to the support team only once, even after several clicks', async () => {
  await askSomething();
  // Index 1 is the answer, because the question comes first.
  const { turnId = '' } = askAi().messages[1] ?? {};
  const sent = vi.spyOn(transactions, 'postRequest');
  // The clicks don't wait for each other, so the second and third arrive while the first request
  // is still running.
  for (let click = 0; click < 3; click++) void dispatch(escalateAskAiAnswerAsync(turnId));
  await pass(100);
  expect(sent.mock.calls.filter(([path]) => path.endsWith('/escalate'))).toHaveLength(1);
  expect(askAi().messages[1]).toMatchObject({ escalated: true });
});

const write = (draft: string) => void store.dispatch(askAiActions.askAiDraftChanged({ draft }));

it.each(['another conversation', 'a new chat'])(
  'when the user asks a question in %s before it has loaded, sends the question there',
  async (kind) => {
    const first = await askSomething();
    const second = await askSomething('Where is the tent?');
    // This draft is written while the second conversation is open, so it must stay there and not
    // follow the user.
    write('And the');
    // A new chat waits for `/conversations` and an older one for `/resume`. Until the release, the
    // question is therefore sent to a conversation that isn't loaded yet.
    const held = page.holdBack(kind === 'a new chat' ? '/conversations' : '/resume');
    const opened = dispatch(kind === 'a new chat' ? startNewAskAiChatAsync() : resumeAskAiThreadAsync(first));
    expect(askAi().messages).toEqual([]);
    dispatch(sendComposedQuestion('When do the doors open?'));
    // Typed after sending, so this text belongs to the newly opened conversation, even if that one
    // has no id yet.
    write('Typed on');
    store.dispatch(askAiActions.askAiViewSet({ kind: 'prompts' }));
    await Promise.all([held.arrived, pass(100)]);
    held.release();
    await pass(10_000);
    await opened;
    const { conversationId, messages, status, view, drafts } = askAi();
    // The view was changed during the wait, and the end of loading must not change it back. The
    // answer is last, so `at(-2)` is the question.
    expect([status, view.kind, messages.at(-2)?.content]).toEqual(['idle', 'prompts', 'When do the doors open?']);
    // A new chat contains the question and its answer. The older conversation also has its first
    // pair, which makes 4.
    expect(messages).toHaveLength(kind === 'a new chat' ? 2 : 4);
    expect(drafts).toEqual({ [second]: 'And the', [conversationId ?? '']: 'Typed on' });
    // The second conversation still has only its own pair, so the question did not end up there.
    await run(resumeAskAiThreadAsync(second));
    expect(askAi().messages).toHaveLength(2);
  },
);

it('explains why no new chat can be started while an answer is being written', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  // The clock doesn't advance after this, so the status is still `streaming` when the new chat is
  // requested.
  dispatch(sendComposedQuestion('Who printed the posters?'));
  expect(await run(startNewAskAiChatAsync())).toBe(false);
  expect(toast).toHaveBeenCalledExactlyOnceWith('ask_ai_resume_wait', 'info');
});

it('restores a question that the user asked in a new chat while the server was unreachable', async () => {
  const first = await askSomething();
  page.tenant.isReachable = false;
  expect(await run(startNewAskAiChatAsync())).toBe(false);
  dispatch(sendComposedQuestion('Where is the tent?'));
  await pass(100);
  // The id is still null, because the server never created the chat.
  expect(askAi()).toMatchObject({ status: 'error', conversationId: null });
  page.tenant.isReachable = true;
  await run(resumeAskAiThreadAsync(first));
  expect(await run(startNewAskAiChatAsync())).toBe(true);
  const { conversationId } = askAi();
  // The question that could not be sent becomes the draft of the chat that the server has now
  // created.
  expect(askAi().drafts).toEqual({ [conversationId ?? '']: 'Where is the tent?' });
  // The open chat has no messages yet, so it is kept, and the id stays the same.
  expect(await run(startNewAskAiChatAsync())).toBe(true);
  expect(askAi().conversationId).toBe(conversationId);

  // This time the chat already exists on the server when the question fails. It contains that
  // question and is not empty, so another chat is opened and the question moves to its draft.
  page.tenant.isReachable = false;
  dispatch(sendComposedQuestion('Where is the tent?'));
  await pass(100);
  page.tenant.isReachable = true;
  expect(await run(startNewAskAiChatAsync())).toBe(true);
  expect(askAi()).toMatchObject({ status: 'idle', messages: [] });
  expect(askAi().drafts).toEqual({ [askAi().conversationId ?? '']: 'Where is the tent?' });
});

it('after a new sign-in, moves a question and its file back to the draft, unless the server has received the question', async () => {
  const first = await askSomething();
  const file = { signed_id: 's', filename: 'a.png', content_type: 'image/png', byte_size: 1 };
  const comeBack = async () => {
    page.signOut();
    page.signIn('Ann');
    await run(hydrateAskAi());
    await run(resumeAskAiThreadAsync(first));
    // Drafts and files are combined in one object, so each check covers both. A conversation
    // without a draft has no key here.
    return { ...askAi().drafts, files: askAi().pendingAttachments[first] };
  };
  await run(hydrateAskAi());
  await run(resumeAskAiThreadAsync(first));
  page.tenant.isReachable = false;
  // The conversation already contains the same question. This one must still return to the draft, because the server
  // never receives it.
  await run(sendAskAiQuestionAsync('Who printed the posters?', { attachments: [file] }));
  // Typed after the question failed. The returned question must come before this text, separated
  // by an empty line, and not replace it.
  write('And the tent?');
  page.tenant.isReachable = true;
  const upload = { id: 'u', fileKey: {}, filename: 'b.png', status: 'uploading' } as const;
  store.dispatch(askAiActions.askAiUploadsQueued([upload]));
  expect(await comeBack()).toEqual({ [first]: 'Who printed the posters?\n\nAnd the tent?', files: [file] });

  // An upload can't continue after a new sign-in. As `failed`, it can be started again with
  // `retryAskAiUploadAsync`.
  expect(selectAskAiUploads(store.getState())).toEqual([{ ...upload, status: 'failed' }]);

  write('');
  // A 504 doesn't tell whether the server has received the question. The direct send below makes
  // sure that it has, although the app saw an error.
  const post = vi.spyOn(transactions, 'postRequest').mockRejectedValueOnce({ status: 504 });
  await run(sendAskAiQuestionAsync('And the doors?', { attachments: [file] }));
  post.mockRestore();
  await run(sendAskAiMessageTo(first, 'And the doors?'));
  page.finishAnswers();
  // The conversation on the server contains the question now, so neither its text nor its file
  // returns to the draft.
  expect(await comeBack()).toEqual({ files: [] });
});

it('when the user retries a question, loads its answer if the server has finished it, and otherwise asks again', async () => {
  dispatch(sendComposedQuestion('Who printed the posters?'));
  await pass(500);
  // Only the store is told of the failure. The server keeps the question and finishes its answer,
  // as after a lost connection.
  store.dispatch(askAiActions.askAiStreamFailed({ message: 'lost' }));
  page.finishAnswers();
  await run(retryAskAiTurnAsync());
  expect(askAi()).toMatchObject({ status: 'idle', messages: [{ role: 'user' }, { role: 'assistant' }] });
  expect(askAi().messages[1]?.content).toContain('The posters are printed');

  // The same question was answered before. That earlier answer must not be used for the new question.
  store.dispatch(askAiActions.askAiMessageAdded({ content: 'Who printed the posters?' }));
  // The question is put in the store and marked as failed without being sent, so the server knows
  // only the earlier one with the same text.
  store.dispatch(askAiActions.askAiStreamStarted());
  store.dispatch(askAiActions.askAiStreamFailed({ message: 'lost' }));
  void dispatch(retryAskAiTurnAsync());
  await pass(6000);
  expect(askAi().messages.map(({ role }) => role)).toEqual(['user', 'assistant', 'user', 'assistant']);
  // If the earlier answer were used again, both answers would share one `turnId`, and only 2
  // different values would be left.
  expect(new Set(askAi().messages.map(({ turnId }) => turnId)).size).toBe(3);
  expect(askAi().status).toBe('idle');
});

it('when the user retries a question about a chat, refers to the same chat again', async () => {
  const roomId = [...page.tenant.company.rooms.values()].find(({ name }) => name === 'launch')?.id ?? 0;
  // The spy only records the calls and lets them through, so the failed attempt is counted as well
  // as the retry.
  const sent = vi.spyOn(transactions, 'postRequest');
  page.tenant.isReachable = false;
  // Sent with the thunk itself, because `sendComposedQuestion` has no parameter for a chat place.
  void dispatch(sendAskAiQuestionAsync('Where is the tent?', { chatPlace: { roomId } }));
  await pass(100);
  expect(askAi()).toMatchObject({ status: 'error', error: 'ask_ai_send_failed' });
  page.tenant.isReachable = true;
  void dispatch(retryAskAiTurnAsync());
  await pass(6000);
  const questions = sent.mock.calls.filter(([path]) => path.endsWith('/ask_ai/messages'));
  // For arrays, `toMatchObject` also compares the length, so exactly two questions must have been
  // sent, both with the same room.
  expect(questions.map(([, body]) => body)).toMatchObject(Array(2).fill({ chat_context: { room_id: roomId } }));
  expect(askAi()).toMatchObject({ status: 'idle', messages: [{}, { turnId: expect.any(String) }] });
});

it('clears only the conversation that is open, and then accepts new questions in it', async () => {
  const first = await askSomething();
  // This id is not the open conversation, so the thunk returns false before it sends a request.
  await run(clearAskAiConversationAsync('another'));
  expect(askAi().messages).toHaveLength(2);
  expect(await run(clearAskAiConversationAsync(first))).toBe(true);
  // The id stays after clearing, so the next question continues the same conversation.
  expect(askAi()).toMatchObject({ conversationId: first, messages: [] });
  dispatch(sendComposedQuestion('Who printed the posters?'));
  await pass(6000);
  expect(askAi()).toMatchObject({ status: 'idle', messages: [{ role: 'user' }, { role: 'assistant' }] });
  expect(await run(startNewAskAiChatAsync())).toBe(true);
  expect(askAi().messages).toEqual([]);
  expect(askAi().conversationId).not.toBe(first);
});

it('loads the chosen answer if it is not displayed, and returns null if it does not exist', async () => {
  const id = await askSomething();
  const { messages } = askAi();
  // Leaves only the question in the store, so the answer has to be read from the server.
  store.dispatch(askAiActions.askAiHistoryLoaded({ conversationId: id, messages: messages.slice(0, 1) }));
  // The content is deliberately not that of the real answer, so the message has to be recognized
  // by its `turnId`.
  const wanted = { role: 'assistant' as const, content: '', turnId: messages[1]?.turnId };
  expect(await run(findMatchedTurnAsync(wanted, () => true))).toBe(1);
  expect(askAi().messages).toHaveLength(2);
  // No page contains this id, so the search ends with null when the history has been read.
  expect(await run(findMatchedTurnAsync({ ...wanted, turnId: 'gone' }, () => true))).toBeNull();
});

it('pins a conversation at once, and unpins it if the server rejects the change', async () => {
  const id = await askSomething();
  const isPinned = () => askAi().threads.find((thread) => thread.id === id)?.pinned;
  const pin = () => dispatch(saveAskAiThreadPreferencesAsync(id, { pinned: true }));
  page.tenant.isReachable = false;
  // Not awaited, so that the next line sees the change before the server has responded.
  const failing = pin();
  expect(isPinned()).toBe(true);
  await pass(100);
  // The thunk resolves to false instead of rejecting, and the thread is unpinned again.
  expect([await failing, isPinned()]).toEqual([false, false]);
  page.tenant.isReachable = true;
  // `run` expects a thunk. This one ignores its arguments and only starts `pin`, so that the clock
  // advances meanwhile.
  await run(() => pin());
  expect(isPinned()).toBe(true);
});
