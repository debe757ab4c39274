// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as service from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { AskAiPanel } from './AskAiPanel';

const { dispatch } = store;

it('always gives the focus to a text field when the view beside a chat changes', async () => {
  // Every request fails as it does without a network, so the focus has to move without any data
  // from a server.
  vi.stubGlobal('fetch', vi.fn().mockRejectedValue(new TypeError('Failed to fetch')));
  dispatch(authSliceActions.setCredentials({ sessionId: 't', domain: 'a.test', currentUserId: 7, isLoggedIn: true }));
  dispatch(askAiActions.askAiHistoryLoaded({ conversationId: 'c1', messages: [] }));
  dispatch(
    askAiActions.askAiThreadsLoaded([{ id: 'c1', title: 'Tents', active: true, messageCount: 0, updatedAt: null }]),
  );
  await pageForTest()(<AskAiPanel docked />);
  const focusAfter = async (name: string) => {
    const buttons = [...document.querySelectorAll('button')];
    // Some buttons are found by their title, others by their text. `startsWith` allows further
    // text after the name, for example in a list row.
    const button = buttons.find(({ title, textContent }) => title === name || textContent?.startsWith(name));
    // `click()` doesn't move the focus by itself. Focusing the button first imitates a real click
    // and takes the focus away from the field of the previous step.
    button?.focus();
    await act(async () => button?.click());
    return document.activeElement?.getAttribute('aria-label');
  };
  expect(await focusAfter('Conversation history')).toBe('Search conversations');
  expect(await focusAfter('Back to the Ask AI chat')).toBe('Ask AI message');
  expect(await focusAfter('Conversation history')).toBe('Search conversations');
  // This conversation, `c1`, is already open. Choosing it changes only the view, and the focus
  // must still move to the message field.
  expect(await focusAfter('Tents')).toBe('Ask AI message');
  expect(await focusAfter('Start from a prompt in the library')).toBe('Search prompts');
});

it.each(['history', 'prompts'] as const)(
  'leaves the focus in the message when the panel appears again beside the chat and shows the %s',
  async (kind) => {
    // The view is set before the panel is rendered, so the panel appears with it and no change of
    // view takes place that would justify moving the focus.
    dispatch(askAiActions.askAiViewSet({ kind }));
    // This field is outside the panel and takes the place of the message that the user is writing
    // in the chat beside it.
    const message = document.body.appendChild(document.createElement('textarea'));
    message.focus();
    await pageForTest()(<AskAiPanel docked />);
    expect(document.activeElement).toBe(message);
    message.remove();
  },
);

it('lists conversations that the user has started on another device when they open the history', async () => {
  // The list starts empty, so the title can only come from the response below.
  dispatch(askAiActions.askAiThreadsLoaded([]));
  await pageForTest()(<AskAiPanel docked />);
  const tents = { id: 'c9', title: 'Tents', active: false, message_count: 2 };
  // Set up after the panel has been rendered, so that the request made on opening the history gets
  // this conversation.
  vi.spyOn(service, 'listAskAiConversations').mockResolvedValue({ conversations: [tents] });
  await act(async () => dispatch(askAiActions.askAiViewSet({ kind: 'history' })));
  expect(document.body.textContent).toContain('Tents');
});

const file = (name: string) => ({ signed_id: name, filename: name, content_type: 'text/plain', byte_size: 5 });
it.each([
  ['with its files', [file('Prices.txt')]],
  ['without the files of the next question', undefined],
])('"Ask this again" repeats a question %s', async (_which, attachments) => {
  // The tests share one store, so what earlier ones left in it has to be reset first.
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', domain: 'a.test', currentUserId: 7, isLoggedIn: true }));
  const question = { role: 'user' as const, content: 'What does it say?', attachments };
  const messages = [question, { role: 'assistant' as const, content: 'Tents' }];
  dispatch(askAiActions.askAiHistoryLoaded({ conversationId: 'c1', messages }));
  dispatch(askAiActions.askAiViewSet({ kind: 'chat' }));
  // A file for the next question is already in the composer. `askInPanel` sends the composer's
  // files if it gets no attachments, so a question without files is the case in which this one
  // could slip in.
  dispatch(askAiActions.askAiUploadsQueued([{ id: 'u', fileKey: {}, filename: 'Next.txt', status: 'uploading' }]));
  dispatch(askAiActions.askAiUploadCompleted({ id: 'u', attachment: file('Next.txt') }));
  await pageForTest()(<AskAiPanel />);
  const again = [...document.querySelectorAll('button')].find((each) => each.textContent === 'Ask this again');
  await act(async () => again?.click());
  // The first question and its answer have the indexes 0 and 1, so the repeated question is at 2.
  const asked = store.getState().askAi.messages[2];
  expect([asked?.content, asked?.attachments]).toEqual([question.content, attachments]);
});

it('keeps the search in a new conversation open when the server has created this conversation', async () => {
  dispatch({ type: 'navigation/resetStates' });
  // The new chat has no id until `askAiNewChatMade` gives it one below. This change from no id to
  // `c2` must not count as opening another conversation.
  dispatch(askAiActions.askAiNewChatStarted());
  await pageForTest()(<AskAiPanel />);
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'f', ctrlKey: true })));
  const search = document.querySelector('[aria-label="Find in conversation"][type="text"]');
  expect(search).not.toBeNull();
  await act(async () => dispatch(askAiActions.askAiNewChatMade({ conversationId: 'c2' })));
  // Checks the same element as before, so a search field that was removed and rendered again would
  // fail too, as it would lose the typed text.
  expect(search?.isConnected).toBe(true);
});

it('shows the title of an older conversation that was opened from the search results', async () => {
  dispatch({ type: 'navigation/resetStates' });
  const tents = { id: 'c7', title: 'Tents', active: false, messageCount: 2, updatedAt: null };
  dispatch(askAiActions.askAiThreadSearchChanged('tent'));
  dispatch(askAiActions.askAiThreadSearchStarted({ query: 'tent', requestId: 'r' }));
  // The conversation is added only as a search result and not to the list of threads, so the
  // heading has to find its title there.
  dispatch(askAiActions.askAiThreadSearchLoaded({ requestId: 'r', threads: [tents] }));
  dispatch(askAiActions.askAiHistoryLoaded({ conversationId: 'c7', messages: [] }));
  await pageForTest()(<AskAiPanel />);
  expect(document.querySelector('h1')?.textContent).toBe('Tents');
});
