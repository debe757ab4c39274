// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { askAiActions } from '../../askAi/state/askAiSlice';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat, chatPayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { transactions } from '../../server/transactions';
import '../lifecycle/ChatsActions';
import { addChats } from '../lifecycle/chatUpdates';
import { applyRoomUpdate, ingestRoom } from '../rooms/ingestRoom';
import { ChatNavSearchPanel } from './ChatNavSearchPanel';
import { searchChatsAsync } from './searchChatsAsync';

// The panel looks up the authors of the hits whenever the hits change. This replaces that lookup
// with an action that does nothing, so the tests need no answer for it.
vi.mock('../../conversation/reactions/lookUpReactorsAsync', () => ({ lookUpReactorsAsync: () => () => {} }));

/**
 * The room id differs from the person's id on purpose: `direct(3, 'Ann')` is room 103, but its
 * chat id is built from the person and is "P3".
 */
const direct = (id: number, name: string) =>
  chatPayload({ id: id + 100, room_type: 'direct', other_user_id: id, other_user_name: name });
const person = (id: number, name: string) => ({ id, name, email: `${id}@acme.example` });
/**
 * By default, the hits are messages of person 8 in room 5. `fields` can override this.
 */
const hit = (id: number, fields = {}) => ({ id, room_id: 5, user_id: 8, body: `message ${id}`, ...fields });

/** Returns a fake request function. The test decides when and how each call is settled. */
function held<Args extends unknown[]>() {
  // Calls are kept in the order in which they were made, so a test can answer an old request after
  // a newer one.
  const calls: Array<{ args: Args; give: (response: unknown) => Promise<void>; fail: () => Promise<void> }> = [];
  const ask = (...args: Args) =>
    new Promise<never>((resolve, reject) =>
      calls.push({
        args,
        // Settling inside `act` lets React finish the resulting updates before the test reads the
        // page.
        give: (response) => act(async () => resolve(response as never)),
        fail: () => act(async () => reject(new Error('down'))),
      }),
    );
  return { calls, ask };
}

let chats: ReturnType<typeof held<Parameters<typeof transactions.getRequest>>>;
let messages: ReturnType<typeof held<Parameters<typeof chatService.searchMessages>>>;
const opened = vi.fn();

// The store is shared by all tests, so it is reset here. The fresh `held()` objects make the call
// numbers start at 0 in each test.
beforeEach(() => {
  vi.useFakeTimers();
  store.dispatch({ type: 'navigation/resetStates' });
  // The signed-in user has id 7, which matters for the test that expects the user's own chat to be
  // left out.
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 't' }));
  chats = held();
  messages = held();
  vi.spyOn(transactions, 'getRequest').mockImplementation(chats.ask);
  vi.spyOn(chatService, 'searchMessages').mockImplementation(messages.ask);
});

const text = () => document.querySelector('main')?.textContent;
/**
 * Presses the first button whose text contains `name`. If there is none, nothing happens, and only
 * a later check can notice it.
 */
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find((each) => each.textContent?.includes(name))?.click());
/**
 * Long enough for the delay between the last keystroke and the request to pass.
 */
const pause = () => act(() => vi.advanceTimersByTimeAsync(300));

/**
 * The returned function draws the panel again with another text, as typing does.
 */
function searcher() {
  const draw = pageForTest();
  return async (searchText: string, { scopeRoomId = null as number | null, listedChatIds = [] as string[] } = {}) => {
    const props = { searchText, scopeRoomId, listedChatIds, onOpenConversation: opened };
    await draw(
      <main>
        <ChatNavSearchPanel {...props} />
      </main>,
    );
  };
}

it('searches when the user stops typing, and shows only the results for the latest text', async () => {
  const search = searcher();
  await search('te');
  await search('ten');
  await pause();
  // "te" was replaced before the delay had passed, so only "ten" is sent, once to each of the two
  // searches.
  expect([chats.calls.length, messages.calls.length]).toEqual([1, 1]);
  expect(chats.calls[0]?.args[0]).toBe(
    '/api/v1/chat/search/conversations?q=ten&check_private_chats=true&include_people=true',
  );
  await search('tent');
  await pause();
  // The fake request ignores the abort signal, so the answer for "ten" still arrives after "tent"
  // was sent. "Tennant" must not appear.
  await chats.calls[0]?.give({ conversations: [direct(3, 'Tennant')], people: [] });
  await messages.calls[0]?.give({ results: [] });
  expect(text()).toBe('Searching');
  // The outdated search has ended, but it must not switch off the progress of the newer one.
  expect(store.getState().chats.chatSearchResultsProgress).toBe(true);
  await chats.calls[1]?.give({ conversations: [], people: [] });
  // The conversations are done, but the messages are still loading, so it is too early to say "No
  // matches".
  expect(text()).toBe('Searching');
  await messages.calls[1]?.give({ results: [] });
  expect(text()).toBe('No matches');
  expect(store.getState().chats.chatSearchResultsProgress).toBe(false);
});

it('shows each person only once: in the chat list, as a found conversation, or as a found person', async () => {
  const search = searcher();
  await search('an', { listedChatIds: ['P3'] });
  await pause();
  // Ann is already in the chat list as P3, and 7 is the user. Dan is found both as a conversation
  // and as a person, so he may appear only under the conversations.
  await chats.calls[0]?.give({
    conversations: [direct(3, 'Ann'), direct(4, 'Dan'), direct(7, 'Me'), direct(8, 'Andy')],
    people: [person(3, 'Ann'), person(4, 'Dan'), person(7, 'Me'), person(9, 'Hanna'), person(10, 'Ana')],
  });
  await messages.calls[0]?.give({ results: [] });
  // Names that begin with "an" come before names that only contain it, whatever the order of the
  // response.
  expect(text()).toMatch(/^Conversations.*Andy.*Dan.*People.*Ana10@acme.example.*Hanna9@acme.example$/);
  expect(text()).not.toMatch(/Ann|Me/);
  await press('Hanna');
  await press('Dan');
  expect(opened.mock.calls).toEqual([
    [9, false],
    [4, false],
  ]);
});

it('shows five more results after each click on "Show more", and loads the next page when needed', async () => {
  const search = searcher();
  const rows = () => document.querySelectorAll('li').length;
  const page = (first: number, count: number) => Array.from({ length: count }, (_, at) => hit(first + at));
  await search('message', { scopeRoomId: 5 });
  await pause();
  // A search within one room asks only for messages, not for conversations or people.
  expect([chats.calls.length, messages.calls[0]?.args[1]]).toEqual([0, { q: 'message', page: 1, roomId: 5 }]);
  await messages.calls[0]?.give({ results: page(1, 7), has_more: true });
  expect(rows()).toBe(5);
  await press('Show more');
  await messages.calls[1]?.fail();
  // Two loaded hits are still hidden, but five more rows need the next page. When that page fails,
  // the rows and the button stay, so the user can click again.
  expect([rows(), text()?.includes('Show more')]).toEqual([5, true]);
  await press('Show more');
  expect(messages.calls[2]?.args[1]).toMatchObject({ page: 2 });
  // A new message has arrived since the first page was loaded, so the second page begins with the last result of the
  // first page.
  await messages.calls[2]?.give({ results: page(7, 5), has_more: false });
  // Hits 1 to 7 and 7 to 11 make 11 different messages, because message 7 counts once. Ten are
  // shown now, and the last one follows after the next click.
  expect(rows()).toBe(10);
  await press('Show more');
  expect([rows(), text()?.includes('Show more')]).toEqual([11, false]);
});

it('after a click on "Show more" or "Ask AI", what the user types goes on in the search field', async () => {
  // Without these settings, the panel would have no "Ask AI" button to press.
  store.dispatch(askAiActions.askAiSettingsLoaded({ available: true, retrievalEnabled: true } as never));
  const field = document.body.appendChild(document.createElement('input'));
  const search = searcher();
  await search('the message');
  await pause();
  // The server has no further page, but two of the seven hits are hidden, so "Show more" is there.
  await messages.calls[0]?.give({ results: Array.from({ length: 7 }, (_, at) => hit(at + 1)), has_more: false });
  field.focus();
  for (const name of ['Show more', 'Ask AI']) {
    const button = [...document.querySelectorAll('button')].find((each) => each.textContent?.includes(name));
    // Browsers move the focus to a clicked button unless its `mousedown` event is cancelled.
    const isFocusMoved = button?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    await act(async () => button?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
    // `dispatchEvent` returns false when a handler has called `preventDefault`, which is what
    // keeps the focus in the field.
    expect([isFocusMoved, document.activeElement]).toEqual([false, field]);
  }
  field.remove();
});

it('focuses the composer after a click on a found message, but leaves the focus on the result after Enter', async () => {
  // The focus is moved only if the message belongs to the chat that is already open, so room 5
  // must be the selected chat.
  store.dispatch(addChats({ G5: aChat({ isDirty: false }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  const composer = document.body.appendChild(document.createElement('textarea'));
  composer.id = 'editableDiv';
  const search = searcher();
  await search('message', { scopeRoomId: 5 });
  await pause();
  await messages.calls[0]?.give({ results: [hit(1)], has_more: false });
  const row = document.querySelector<HTMLElement>('li button');
  row?.focus();
  // The first value is the `detail` of the click: 0 for Enter, 1 for the mouse. The Enter case
  // comes first because the mouse case takes the focus away from the row.
  for (const [detail, focused] of [
    [0, row],
    [1, composer],
  ] as const) {
    await act(async () => row?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail })));
    // The focus is set only after the next paint, so time has to pass before the check.
    await pause();
    expect(document.activeElement).toBe(focused);
  }
  composer.remove();
});

it('when a search fails, shows an error instead of "No matches"', async () => {
  const search = searcher();
  await search('x');
  await pause();
  // A single letter is searched among conversations and people, but not among messages.
  expect([chats.calls.length, messages.calls.length]).toEqual([1, 0]);
  await chats.calls[0]?.fail();
  expect(text()).toBe('Something went wrong :(Try again');
  await press('Try again');
  await pause();
  await chats.calls[1]?.give({ conversations: [] });
  expect(text()).toBe('No matches');
  // Within a room, a single letter starts no search at all. Nothing is done, so the panel must not
  // claim that there are no matches.
  await search('x', { scopeRoomId: 5 });
  await pause();
  expect(text()).toBe('');
});

it('keeps the spinner when a new search replaces a running one', async () => {
  // These two searches skip the panel and its delay, so the second one starts while the first is
  // still running.
  const first = store.dispatch(searchChatsAsync('a'));
  const second = store.dispatch(searchChatsAsync('ab'));
  await chats.calls[0]?.fail();
  // A cancelled search resolves to undefined instead of throwing.
  expect(await first).toBeUndefined();
  expect(store.getState().chatNavigation.isShowLoader).toBe(true);
  await chats.calls[1]?.give({ conversations: [chatPayload({ id: 5, name: 'abacus' })] });
  await second;
  const { chats: state, teamData, chatNavigation } = store.getState();
  // Room 5 is a group chat, so its chat id is "G5".
  expect([state.chatSearchResultsIds, chatNavigation.isShowLoader]).toEqual([['G5'], false]);
  expect(teamData.teamById.get(5)?.name).toBe('abacus');
});

it('keeps the new name of a room that is renamed during a search', async () => {
  store.dispatch(ingestRoom(chatPayload({ id: 5, name: 'old' })));
  const search = store.dispatch(searchChatsAsync('o'));
  // The rename must come after the search has started and before its answer. The search then
  // counts as older than the rename, and its old name is ignored.
  store.dispatch(applyRoomUpdate(chatPayload({ id: 5, name: 'new' })));
  await chats.calls[0]?.give({ conversations: [chatPayload({ id: 5, name: 'old' })] });
  await search;
  expect(store.getState().teamData.teamById.get(5)?.name).toBe('new');
});
