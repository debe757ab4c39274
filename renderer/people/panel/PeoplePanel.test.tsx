// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { lateBound } from '../../foundation/lateBound';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { transactions } from '../../server/transactions';
import { PeoplePanelContainer } from '../PeoplePanelContainer';
import { PEOPLE_PAGE, setsortPeoplePanel } from '../peopleDataSlice';

vi.mock('../UserStatusIndicator', () => ({ UserStatusIndicator: () => null }));

/**
 * The IDs run from 1 to 4. "Me" gets 4, the ID that `beforeEach` signs in with, which is why the
 * expected lists leave this person out.
 */
const people = ['Zoe Ann', 'Ben', 'Annika', 'Me'].map((name, index) => ({ id: index + 1, full_name: name }));
/** A person who is not on the first page of the directory, so only a search finds her. */
const johanna = { id: 9, full_name: 'Johanna' };
/**
 * The page and search text of each request, for example "1 ann", or just "1" for the whole
 * directory.
 */
const asked: string[] = [];
const shown = () => [...document.querySelectorAll('li')].map((row) => row.querySelector('[title]')?.textContent);
/**
 * Moves the fake clock inside `act`, so that React has applied the resulting updates before the
 * next check.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

async function type(text: string): Promise<void> {
  const field = document.querySelector('input') as HTMLInputElement;
  // Setting the value through the prototype hides it from React's own tracking, so the event below
  // counts as a change.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
  await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
}

let draw: ReturnType<typeof pageForTest>;

// The store and `localStorage` are shared by the tests, so both are reset before the panel is
// drawn. The panel requests the first page as soon as it is mounted, so the credentials, the sort
// order and the mocked server must be ready by then.
beforeEach(async () => {
  vi.useFakeTimers();
  endSession();
  localStorage.clear();
  asked.length = 0;
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 4, sessionId: 'token' }));
  store.dispatch(setsortPeoplePanel('Name'));
  // Answers after 500 ms, so the final wait of 600 ms covers the first page. Names are lowercased
  // but the search text is not, so the tests type in lowercase.
  vi.spyOn(transactions, 'getRequest').mockImplementation(async (path) => {
    const query = new URLSearchParams(path.split('?')[1]);
    const search = query.get('search') ?? '';
    asked.push(`${query.get('page')} ${search}`.trim());
    await new Promise((resolve) => setTimeout(resolve, 500));
    const all = search ? [...people, johanna] : people;
    return { users: all.filter(({ full_name }) => full_name.toLowerCase().includes(search)) };
  });
  draw = pageForTest();
  await draw(<PeoplePanelContainer />);
  await wait(600);
});

// "Annika" begins with "a" and so precedes "Zoe Ann", where only a later word does. The pause
// lasts 1000 ms from the last letter: after 900 ms nothing has been asked, and after 1600 ms the
// request has been sent and answered.
it('filters known people while the user types, and searches on the server after a pause', async () => {
  expect(shown()).toEqual(['Zoe Ann', 'Ben', 'Annika']);
  await type('a');
  await wait(100);
  expect(shown()).toEqual(['Annika', 'Zoe Ann']);
  await type('ann');
  await wait(900);
  expect(asked).toEqual(['1']);
  await wait(700);
  expect(asked).toEqual(['1', '1 ann']);
  // People who were already listed stay at the top.
  expect(shown()).toEqual(['Annika', 'Zoe Ann', 'Johanna']);
});

// "ben" matches a known person, while "joh" needs the server. Waiting 600 ms is enough for both
// only because Enter skips the typing pause of 1000 ms, leaving the 500 ms of the response.
it.each([
  ['shown', 'ben', 2],
  ['found on the server', 'joh', 9],
])('opens the chat with the first person on Enter, as soon as they are %s', async (_when, text, id) => {
  const openChat = vi.fn(() => ({ type: 'opened' }));
  vi.spyOn(lateBound, 'getChatsActions').mockReturnValue({ openChat } as never);
  await type(text);
  const field = document.querySelector('input') as HTMLInputElement;
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await wait(600);
  expect(openChat.mock.calls).toEqual([[id, false]]);
});

it('searches for the address when the user pastes a person who was copied from an email', async () => {
  // jsdom doesn't implement `execCommand`, so a mock records the text that would be inserted.
  document.execCommand = vi.fn(() => true);
  const clipboardData = { getData: () => 'Johanna Berg <johanna@acme.example>' };
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => document.querySelector('input')?.dispatchEvent(paste));
  expect(document.execCommand).toHaveBeenCalledWith('insertText', false, 'johanna@acme.example');
});

it('lists people whose names begin with the search text first, even if people are sorted by presence', async () => {
  await act(async () => void store.dispatch(setsortPeoplePanel('OnlineState')));
  await type('ann');
  await wait(2000);
  expect(shown()).toEqual(['Annika', 'Zoe Ann', 'Johanna']);
});

it('keeps known people in the results when the server has found more people than it sends', async () => {
  // These results fill a whole page and contain neither Annika nor Zoe Ann. A full page may be
  // incomplete, so the two known matches stay on top.
  const others = Array.from({ length: PEOPLE_PAGE }, (_, index) => ({ id: 100 + index, full_name: `Hannah ${index}` }));
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ users: others });
  await type('ann');
  await wait(2000);
  expect(shown().slice(0, 3)).toEqual(['Annika', 'Zoe Ann', 'Hannah 0']);
});

it('shows the email addresses of people with the same name', async () => {
  const both = [11, 12].map((id) => ({ id, full_name: 'Ann Lee', email: `ann${id}@acme.example` }));
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ users: [...people, ...both] });
  await type('ann');
  await wait(2000);
  expect(document.querySelector('ul')?.textContent).toMatch(/ann11@acme.example.*ann12@acme.example/);
});

// The request for "ann" starts at 1000 ms and is answered at 1500 ms, after "be" was typed at 1200
// ms. At 1600 ms the list must therefore still come from the known people. Once the field is
// emptied, the saved directory appears without waiting for the server.
it('never shows the results of an earlier search text', async () => {
  await type('ann');
  await wait(1200);
  await type('be');
  await wait(400);
  expect(shown()).toEqual(['Ben']);
  await wait(1200);
  expect(shown()).toEqual(['Ben']);
  await type('');
  await wait(10);
  expect(shown()).toEqual(['Zoe Ann', 'Ben', 'Annika']);
  await wait(2000);
  expect(asked.at(-1)).toBe('1');
});

it("shows the whole directory again after a search, even if the server can't be reached", async () => {
  await type('ann');
  await wait(2000);
  expect(shown()).toEqual(['Annika', 'Zoe Ann', 'Johanna']);
  // From here on requests fail. Drawing null closes the panel during the search, which puts the
  // saved directory back into the store, and the reopened panel has to rely on that.
  vi.spyOn(transactions, 'getRequest').mockResolvedValue(undefined);
  await draw(null);
  await draw(<PeoplePanelContainer />);
  await wait(2000);
  expect(shown()).toEqual(['Zoe Ann', 'Ben', 'Annika']);
});

it('scrolls the list to the top when the sort order changes', async () => {
  // Looks the element up each time, because a new sort order replaces it with a new one.
  const list = () => document.querySelector('[data-moving-rows]') as HTMLElement;
  list().scrollTop = 300;
  await act(async () => void store.dispatch(setsortPeoplePanel('OnlineState')));
  expect(list().scrollTop).toBe(0);
});

it('a click next to the search field focuses it, so that a typed name doesn’t end up in the message of the open chat', async () => {
  const field = document.querySelector('input');
  // The panel focuses the field when it opens, so the focus is removed first. Otherwise the check
  // would pass without the click.
  field?.blur();
  await act(async () => document.querySelector('h1')?.click());
  expect(document.activeElement).toBe(field);
});
