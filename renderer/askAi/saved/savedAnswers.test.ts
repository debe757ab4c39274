// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { startConversation } from '../../../tenant/askAi/assistance';
import { addTurn } from '../../../tenant/askAi/conversation';
import type { Person } from '../../../tenant/company/records';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import * as requests from '../service/savedAnswers';
import { askAiActions as actions } from '../state/askAiSlice';
import { openAskAiPage } from '../testAskAi';
import { changeSavedAnswerAsync, loadSavedAnswerMarksAsync, loadSavedAnswersAsync } from './savedAnswerThunks';

const { dispatch } = store;
const saved = () => store.getState().askAi.savedAnswers;
const questions = () => saved().rows.map(({ question }) => question);

let page: ReturnType<typeof openAskAiPage>;

/**
 * The settings that these tests don't depend on. The two for saved answers are added before each
 * test.
 */
const offers = {
  available: true,
  composerAssistEnabled: false,
  summariesEnabled: false,
  unreadDigestEnabled: false,
  retrievalEnabled: false,
  smartRepliesEnabled: false,
};

/**
 * Contains no question, because the test that uses these rows compares only their IDs.
 */
const aRow = (id: number) => ({ id, saved_at: '2026-01-01', available: true, conversation_id: 'c', turn_id: `t${id}` });

beforeEach(() => {
  vi.restoreAllMocks();
  page = openAskAiPage();
  store.dispatch(actions.askAiSettingsLoaded({ ...offers, savedAnswersEnabled: true, saveAnswersEnabled: true }));
});

/** Creates a question and an answer on the mock server, and returns their IDs. */
function anAnswer(question: string): [conversationId: string, turnId: string] {
  const { company } = page.tenant;
  const ann = [...company.people.values()].find(({ name }) => name === 'Ann') as Person;
  const conversation = startConversation(company, ann);
  addTurn(company, conversation, { role: 'user', text: question });
  return [conversation.id, addTurn(company, conversation, { role: 'assistant', text: 'Yes' }).id];
}

it('saves and removes an answer, even if an outdated list of saved answers arrives afterwards', async () => {
  const [first, second] = [anAnswer('Tent?'), anAnswer('Posters?')];
  await dispatch(changeSavedAnswerAsync(...first));
  dispatch(actions.askAiViewSet({ kind: 'saved' }));
  const held = page.holdBack('/saved_answers');
  const loading = dispatch(loadSavedAnswersAsync());
  // Waits until the list request has reached the mock server. Otherwise, the second answer could
  // be saved first, and the held list wouldn't be outdated.
  await held.arrived;
  // Saving raises the change counter, so the list that is released next no longer matches the
  // count from its start and is dropped.
  await dispatch(changeSavedAnswerAsync(...second));
  held.release();
  await loading;
  // The thunk doesn't wait for the reload that it starts after a change, so the test has to.
  await vi.waitFor(() => expect(saved().status).toBe('loaded'));
  expect(questions()).toEqual(['Posters?', 'Tent?']);
  const [row] = saved().rows;
  // Both calls use the key of the same row. The first marks it as busy before the second starts,
  // so only one removal is sent and "Tent?" remains.
  await Promise.all([dispatch(changeSavedAnswerAsync('', '', row)), dispatch(changeSavedAnswerAsync('', '', row))]);
  expect(questions()).toEqual(['Tent?']);
  expect(saved().busy).toEqual([]);
});

it('keeps the older pages of the list when an answer is removed', async () => {
  // The number has to be larger than one page of the mock server. Otherwise, the call with `true`
  // below would return without loading anything, and the test would prove nothing about older
  // pages.
  for (let i = 0; i < 23; i += 1) await dispatch(changeSavedAnswerAsync(...anAnswer(`Tent ${i}?`)));
  dispatch(actions.askAiViewSet({ kind: 'saved' }));
  await dispatch(loadSavedAnswersAsync());
  await dispatch(loadSavedAnswersAsync(true));
  expect(questions()).toHaveLength(23);
  await dispatch(changeSavedAnswerAsync('', '', saved().rows[3]));
  // Gives a reload the time to arrive, if the removal has wrongly started one. It would shrink the
  // list to its first page, and the next check would fail.
  await settle();
  expect(questions()).toHaveLength(22);
});

it('shows an error when an answer can’t be saved, and still lists the other saved answers', async () => {
  const answer = anAnswer('Tent?');
  await dispatch(changeSavedAnswerAsync(...answer));
  // No turn has this ID, so the server refuses to save it. The busy mark has to disappear after
  // the failure too.
  await dispatch(changeSavedAnswerAsync(answer[0], 'gone'));
  expect(saved()).toMatchObject({ error: 'ask_ai_saved_change_failed', busy: [], rows: [{ question: 'Tent?' }] });
});

it('if another user signs in while an answer is being saved, ignores the server’s response', async () => {
  const answer = anAnswer('Tent?');
  const held = page.holdBack('/saved_answers');
  const saving = dispatch(changeSavedAnswerAsync(...answer));
  await held.arrived;
  // The account changes while the request is held back, so the reply arrives in the session of
  // another user. The thunk then doesn't clear its busy mark either, so the empty `busy` below
  // depends on the state being reset with the account.
  page.signOut();
  page.signIn('Ben');
  held.release();
  await saving;
  expect(saved()).toMatchObject({ rows: [], busy: [], error: null });
});

it('loads all pages of a conversation’s saved answers, and stops if the server repeats a page', async () => {
  const list = vi.spyOn(requests, 'listSavedAnswers');
  // Queues one reply per page, each with a single row and the cursor for the next page.
  const answerWith = (...pages: [id: number, next: number | null][]) => {
    for (const [id, next] of pages) list.mockResolvedValueOnce({ saved_answers: [aRow(id)], next_before: next });
  };
  // The cursors go down from 9 to 8 and end with null, so three requests are sent and their rows
  // are joined in order.
  answerWith([9, 9], [8, 8], [7, null]);
  await dispatch(loadSavedAnswerMarksAsync('c'));
  expect(saved().marks.c?.map(({ id }) => id)).toEqual([9, 8, 7]);
  // The second page repeats cursor 6. As a cursor has to become smaller each time, loading stops
  // here with an error.
  answerWith([6, 6], [5, 6]);
  await dispatch(loadSavedAnswerMarksAsync('c'));
  // Marks are stored only after the last page, so the rows 6 and 5 of the failed load are dropped
  // and the earlier marks remain.
  expect(saved().marks.c?.map(({ id }) => id)).toEqual([9, 8, 7]);
  // Three requests for the first load and two for the second. A sixth would mean that the repeated
  // cursor was followed.
  expect(list).toHaveBeenCalledTimes(5);
});
