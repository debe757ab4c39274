// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import { transactions } from '../../server/transactions';
import { forgetAskAiMemoryFactAsync } from '../panel/actions/memoryActions';
import { catchUpAfterOutage } from '../panel/catchUpAfterOutage';
import { toAskAiMessages } from '../records/toAskAiMessages';
import { getAskAiHistory, sendAskAiMessage, updateAskAiConversation } from '../service/conversations';
import * as library from '../service/library';
import { selectAskAiAttachments, selectAskAiUploads } from '../state/askAiSelectors';
import { askAiActions as actions } from '../state/askAiSlice';
import { openAskAiPage } from '../testAskAi';
import {
  attachmentFileFor,
  checkAskAiAttachment,
  rememberAttachmentFile,
  uploadAskAiAttachmentAsync,
} from './attachments';
import { hydrateAskAi, resolveAskAiAvailability } from './hydrateAskAi';
import { loadAskAiMemoryAsync } from './loadAskAiMemoryAsync';
import { matchSnippet } from './matchSnippet';
import { loadAskAiThreadsAsync, resumeAskAiThreadAsync, searchAskAiThreadsAsync } from './threadLoaders';

const { dispatch } = store;
/**
 * Reads the store anew on every call, so that assertions see the state after the latest dispatch
 * and not an old snapshot.
 */
const askAi = () => store.getState().askAi;
const contents = () => askAi().messages.map(({ content }) => content);

let page: ReturnType<typeof openAskAiPage>;
let toast: ReturnType<typeof vi.spyOn>;
/**
 * Asks through the service instead of a thunk, so the store learns nothing of the question, as if
 * it had been asked on another device. No conversation id is passed, so the question starts a
 * conversation of its own, whose id is returned.
 */
async function ask(message: string): Promise<string> {
  const response = await sendAskAiMessage(page.token, { message });
  page.finishAnswers();
  return String(response?.conversation_id);
}

// The order matters: the toast spy is set after `restoreAllMocks`, which would remove it, and the
// storage is emptied before the page opens, so that nothing kept by an earlier test is found. Some
// tests take the server down, hence the reset of the flag.
beforeEach(() => {
  vi.restoreAllMocks();
  KV.isServerDown = false;
  localStorage.clear();
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  page = openAskAiPage();
});

it('opens the user’s last conversation, and keeps what they typed before it was loaded', async () => {
  const id = await ask('Where is the tent sold out?');
  // Typed while no conversation is open. Hydration must move this draft to the id of the
  // conversation that it opens.
  dispatch(actions.askAiDraftChanged({ draft: 'And' }));
  await dispatch(hydrateAskAi());
  expect(askAi()).toMatchObject({ available: true, conversationId: id, drafts: { [id]: 'And' } });
  expect(askAi().messages).toMatchObject([
    { role: 'user', content: 'Where is the tent sold out?' },
    { role: 'assistant', content: expect.stringContaining('Lyon'), citations: [{ text: expect.any(String) }] },
  ]);
});

it('restores an unfinished question, but only for the user who wrote it', async () => {
  const id = await ask('Tent?');
  await dispatch(hydrateAskAi());
  dispatch(actions.askAiDraftChanged({ draft: 'And the doors' }));
  page.signOut();
  page.signIn('Ben');
  await dispatch(hydrateAskAi());
  // The second user gets neither the draft nor an empty entry for it.
  expect(askAi().drafts).toEqual({});
  page.signOut();
  page.signIn('Ann');
  await dispatch(hydrateAskAi());
  expect(askAi()).toMatchObject({ conversationId: id, drafts: { [id]: 'And the doors' } });
});

it('keeps showing the old conversation until the messages of the new one are loaded', async () => {
  const first = await ask('Tent?');
  await dispatch(hydrateAskAi());
  // The elements are evaluated in order, so the old contents are read before the second question
  // is asked. That question makes the second conversation the latest one, which the next hydration
  // opens.
  const [before, second] = [contents(), await ask('Posters?')];
  const held = page.holdBack(`${second}/messages`);
  const hydrated = dispatch(hydrateAskAi());
  // From here the request for the new messages is pending, so the next assertion sees the state in
  // the middle of the load.
  await held.arrived;
  expect([askAi().conversationId, contents()]).toEqual([first, before]);
  held.release();
  await hydrated;
  expect([askAi().conversationId, contents()[0]]).toEqual([second, 'Posters?']);

  // The user has asked "Doors?" on another device. Here, they are writing in another conversation, which must therefore
  // stay open.
  await ask('Doors?');
  // This draft belongs to the second conversation. It makes `loadAskAiHistoryAsync` refuse to show
  // the conversation of "Doors?".
  dispatch(actions.askAiDraftChanged({ draft: 'And' }));
  await dispatch(hydrateAskAi());
  expect([askAi().conversationId, contents()[0]]).toEqual([second, 'Posters?']);
});

it('when the user returns to the app, loads the questions that they have asked on another device', async () => {
  const id = await ask('Tent?');
  await dispatch(hydrateAskAi());
  await sendAskAiMessage(page.token, { message: 'Posters?', conversationId: id });
  page.finishAnswers();
  // A draft in the same conversation does not prevent the reload, unlike a draft in another one.
  dispatch(actions.askAiDraftChanged({ draft: 'And' }));
  await dispatch(announce('personBack'));
  // The messages may arrive after the announcement has resolved, so the test polls for them. Index
  // 2 is the second question, after "Tent?" and its answer.
  await vi.waitFor(() => expect(contents()[2]).toBe('Posters?'));
  expect(askAi().drafts).toMatchObject({ [id]: 'And' });
});

it('shows the conversation that was chosen last, even if its response arrives first', async () => {
  const [slow, quick] = [await ask('Tent?'), await ask('Posters?')];
  // The conversation that was chosen first gets its response last. Its resume must then resolve to
  // false and leave the quick conversation on the screen.
  const held = page.holdBack(`${slow}/resume`);
  const late = dispatch(resumeAskAiThreadAsync(slow));
  expect(await dispatch(resumeAskAiThreadAsync(quick))).toBe(true);
  held.release();
  expect([await late, askAi().conversationId, contents()[0]]).toEqual([false, quick, 'Posters?']);
});

it('ignores late responses after the user has started a new chat or signed out', async () => {
  const id = await ask('Tent?');
  const held = page.holdBack(`${id}/messages`);
  const resumed = dispatch(resumeAskAiThreadAsync(id));
  await vi.waitFor(() => expect(askAi().conversationId).toBe(id));
  // The new chat replaces the open conversation, so the pending resume finds its transcript
  // changed, whichever of its requests is still running. It resolves to false and must not touch
  // the status of the new chat.
  dispatch(actions.askAiNewChatStarted());
  held.release();
  expect([await resumed, contents(), askAi().transcriptStatus]).toEqual([false, [], 'idle']);

  const memory = page.holdBack('/memory');
  const threads = page.holdBack('/conversations');
  const loads = [dispatch(loadAskAiMemoryAsync()), dispatch(loadAskAiThreadsAsync())];
  // Both requests must be under way for the first user before the switch, or else there would be
  // no late response to ignore.
  await Promise.all([memory.arrived, threads.arrived]);
  page.signOut();
  page.signIn('Ben');
  memory.release();
  threads.release();
  await Promise.all(loads);
  expect([askAi().memory, askAi().threads]).toMatchObject([{ facts: [], status: 'idle' }, []]);
});

it('shows an error instead of an empty conversation when loading fails', async () => {
  const kept = await ask('Posters?');
  const opened = dispatch(resumeAskAiThreadAsync('gone'));
  // Leaves the chat view while the request is pending. The toast appears in the other views alone,
  // since the chat view shows the error itself.
  dispatch(actions.askAiViewSet({ kind: 'prompts' }));
  expect([await opened, askAi().transcriptStatus]).toEqual([false, 'error']);
  expect(toast).toHaveBeenLastCalledWith('ask_ai_resume_failed', 'error');

  const held = page.holdBack(`${kept}/resume`);
  const resumed = dispatch(resumeAskAiThreadAsync(kept));
  await held.arrived;
  // The outage begins while the resume is held back, after the conversation has become the open
  // one. It stays open with the status 'error', and its messages are loaded once the server is
  // back, as checked below.
  KV.isServerDown = true;
  held.release();
  expect([await resumed, askAi().conversationId, askAi().transcriptStatus]).toEqual([false, kept, 'error']);
  await dispatch(loadAskAiThreadsAsync());
  expect(askAi().threadsStatus).toBe('error');
  KV.isServerDown = false;
  dispatch(catchUpAfterOutage());
  await vi.waitFor(() => expect([askAi().threadsStatus, contents()[0]]).toEqual(['loaded', 'Posters?']));
});

it('lists the conversations when the server is back, if the user has opened the assistant during an outage', async () => {
  await ask('Posters?');
  KV.isServerDown = true;
  await dispatch(loadAskAiThreadsAsync());
  KV.isServerDown = false;
  // Hydration has to load the list by itself here, because the test does not dispatch
  // `loadAskAiThreadsAsync` again. The list may arrive after hydration has resolved, hence the
  // polling.
  await dispatch(hydrateAskAi());
  await vi.waitFor(() => expect(askAi().threads.map(({ title }) => title)).toContain('Posters?'));
});

it('keeps the new title of a conversation that was renamed while the list was loading', async () => {
  const id = await ask('Tent?');
  const held = page.holdBack('/conversations');
  const load = dispatch(loadAskAiThreadsAsync());
  await held.arrived;
  // The new title reaches both the server and the store. The list that is held back is therefore
  // outdated on arrival, and `readThreads` asks for another one.
  await updateAskAiConversation(page.token, id, { title: 'Tents' });
  dispatch(actions.askAiThreadUpdated({ id, title: 'Tents', active: true, messageCount: 2, updatedAt: null }));
  held.release();
  await load;
  // The second title is not created by this test. It belongs to the data with which the page
  // starts.
  expect(askAi().threads.map(({ title }) => title)).toEqual(['Tents', 'What is new in launch?']);
  expect(askAi()).toMatchObject({ threadsStatus: 'loaded', canManageThreads: true });
});

it('shows only the results of the latest search, with the matching text of each conversation', async () => {
  await ask('Who sells the tent?');
  // The search takes its query from the store, so the query has to be changed there first.
  const search = (query: string) => {
    dispatch(actions.askAiThreadSearchChanged(query));
    return dispatch(searchAskAiThreadsAsync());
  };
  const held = page.holdBack('/conversations');
  const old = search('posters');
  await held.arrived;
  // The spaces are trimmed, and case does not matter: ' LYON ' is recorded as 'LYON' and still
  // finds "Lyon" in the text.
  await search(' LYON ');
  held.release();
  await old;
  const { results, status } = askAi().threadSearch;
  expect(status).toBe('loaded');
  // The older search for 'posters' finishes last and must leave no trace, so both rows carry the
  // later query.
  expect(results.map(({ match, matchStatus }) => [match?.query, matchStatus])).toEqual([
    ['LYON', 'loaded'],
    ['LYON', 'loaded'],
  ]);
  expect(results[0]?.match?.snippet).toContain('sold out in Lyon');

  // The same order for the memory: the load without a query starts first and ends last, and the
  // filtered list must remain.
  const memory = page.holdBack('/memory');
  const all = dispatch(loadAskAiMemoryAsync());
  await memory.arrived;
  await dispatch(loadAskAiMemoryAsync('short answers'));
  memory.release();
  await all;
  expect(askAi().memory).toMatchObject({ facts: [{ content: expect.stringContaining('short answers') }], total: 1 });
});

it('a fact that the user deletes from the assistant’s memory while the list is loading does not come back', async () => {
  await dispatch(loadAskAiMemoryAsync());
  const [deleted, ...others] = askAi().memory.facts;
  const outdated = await library.listAskAiMemory(page.token);
  // Deletes the fact during the request, then returns the list that was fetched before the
  // deletion and still contains it. The replacement serves one call, so the reload that follows
  // reaches the real function and gets the list without the fact.
  vi.spyOn(library, 'listAskAiMemory').mockImplementationOnce(async () => {
    await dispatch(forgetAskAiMemoryFactAsync(Number(deleted?.id)));
    return outdated;
  });
  await dispatch(loadAskAiMemoryAsync());
  expect(askAi().memory).toMatchObject({ facts: others, status: 'loaded' });
});

it('loads a conversation page by page, without missing or repeated questions', async () => {
  const id = await ask('Question 0');
  for (const number of [1, 2, 3])
    await sendAskAiMessage(page.token, { message: `Question ${number}`, conversationId: id });
  page.finishAnswers();
  const questionsOf = async (number: number) => {
    const response = await getAskAiHistory(page.token, id, { page: number, perPage: 3 });
    return toAskAiMessages(response?.messages).flatMap(({ role, content }) => (role === 'user' ? content : []));
  };
  // Four questions and their answers make eight messages, and pages of three are counted from the
  // newest. Page 1 holds answer 2, question 3 and answer 3. Page 2 holds question 1, answer 1 and
  // question 2. Page 3 has just question 0 and its answer left, and page 4 is empty. Within a
  // page, the oldest message comes first.
  expect([await questionsOf(1), await questionsOf(2), await questionsOf(3), await questionsOf(4)]).toEqual([
    ['Question 3'],
    ['Question 1', 'Question 2'],
    ['Question 0'],
    [],
  ]);
});

it('returns the delay that a busy server asks for before a retry', async () => {
  vi.stubGlobal('fetch', () => page.tenant.refuse(429));
  expect(await dispatch(resolveAskAiAvailability())).toEqual({ waitMs: 3000 });
  // A refusal says nothing about availability, so the assistant must not count as hydrated yet.
  expect(askAi().hydrated).toBe(false);
});

it('uploads a file, and keeps it in memory for the preview', async () => {
  const file = new File(['a,b'], 'sales.csv', { type: 'text/csv' });
  // An empty object serves as the key by its identity. The store holds this key, and the file
  // itself is looked up with it.
  const fileKey = {};
  rememberAttachmentFile(fileKey, file);
  dispatch(actions.askAiUploadsQueued([{ id: 'u', fileKey, filename: file.name, status: 'uploading' }]));
  // The first upload is refused, which keeps the entry as 'failed'. The second uses the same id
  // 'u', succeeds, and turns the entry into an attachment.
  const post = vi
    .spyOn(transactions, 'postMultipartRequest')
    .mockRejectedValueOnce({ error: 'too large', status: 413 });
  await dispatch(uploadAskAiAttachmentAsync('u'));
  expect(selectAskAiUploads(store.getState())).toMatchObject([{ status: 'failed' }]);
  post.mockResolvedValueOnce({ attachments: [{ signed_id: 's', filename: 'sales.csv' }] });
  await dispatch(uploadAskAiAttachmentAsync('u'));
  const form = post.mock.lastCall?.[1] as FormData | undefined;
  expect(form?.get('files[]')).toMatchObject({ name: 'sales.csv', size: 3 });
  const [attachment] = selectAskAiAttachments(store.getState());
  // The mocked response contains no size, so the 3 bytes come from the file 'a,b' itself.
  expect([
    attachment?.byte_size,
    attachmentFileFor(attachment?.previewKey),
    selectAskAiUploads(store.getState()),
  ]).toEqual([3, file, []]);
});

// The columns are name, type, size and the expected refusal, with null for an accepted file. The
// first two rows show that either the extension or the type is enough, in upper or lower case. The
// last row has the size that was too large for the image, but is refused for its type.
it.each([
  ['scan.PDF', '', 9, null],
  ['tent', 'IMAGE/PNG', 9, null],
  ['tent.png', 'image/png', 9_000_000, 'ask_ai_attachment_size'],
  ['tents.zip', 'application/zip', 9_000_000, 'ask_ai_attachment_type'],
])('checks the type and the size of a file before its upload: %s', (name, type, size, refusal) => {
  expect(checkAskAiAttachment({ name, type, size })).toBe(refusal);
});

it('cuts a long message to the text around the search match', () => {
  const text = `${'a'.repeat(100)} Tent ${'b'.repeat(200)}`;
  const of = (content: string) => matchSnippet([{ role: 'user', content }], 'tent')?.snippet;
  // "Tent" starts at index 101, so the excerpt starts at 101 - 65 = 36 and ends at 36 + 180 = 216.
  // The text has 306 characters, so it is cut on both sides. The next text is short enough to stay
  // whole and loses just its Markdown.
  expect(of(text)).toBe(`…${text.slice(36, 216)}…`);
  expect(of('A **tent**')).toBe('A tent');
});
