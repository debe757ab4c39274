// @vitest-environment jsdom
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { transactions } from '../server/transactions';
import { addUpdatePeopleData } from './addUpdatePeopleData';
import { comparePeopleByPresence } from './comparePeopleByPresence';
import { getAllChatUserDataAsync, getPeopleDataAsync } from './loadPeople';
import { findKnownPeople } from './panel/findKnownPeople';

/**
 * Set by `beforeEach`, so a test can queue its own answer or count the requests that were sent.
 */
let get: MockInstance<typeof transactions.getRequest>;
/**
 * Reads the store on each call, so an expectation sees the state after the latest dispatch, not a
 * snapshot.
 */
const people = () => store.getState().peopleData;
/**
 * Builds a raw server user with only an id and a name, unless a test adds fields. A missing field
 * is thus part of what a test checks.
 */
const user = (id: number, fields = {}) => ({ id, full_name: `Person ${id}`, ...fields });

/** Functions that respond to a search with the given people, keyed by search text. */
const resolvers = new Map<string, (users: object[]) => void>();
/**
 * Gives '' for a path without a search parameter, so a plain directory request is answered through
 * `resolvers.get('')`.
 */
const searchOf = (path: string) => new URLSearchParams(path.split('?')[1]).get('search') ?? '';

// Ending the session first aborts reads that an earlier test left pending. The credentials come
// after the state reset, and they make user 7 the signed-in user, which the tests about the user's
// own record rely on.
beforeEach(() => {
  endSession();
  localStorage.clear();
  resolvers.clear();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  // A request stays pending until the test calls its resolver, so each test decides when and in
  // which order responses arrive.
  get = vi.spyOn(transactions, 'getRequest').mockImplementation(
    (path, _token, cancel) =>
      new Promise((resolve, reject) => {
        // Rejecting on abort sends the loader into its `catch` block, where a read that is no
        // longer the newest ends as 'dropped' instead of 'failed'.
        (cancel as AbortSignal).addEventListener('abort', () => reject(new Error('aborted')));
        resolvers.set(searchOf(path), (users) => resolve({ users }));
      }),
  );
});

it('shows only the results of the newest people search, and loads no further pages during the search', async () => {
  const ann = store.dispatch(getAllChatUserDataAsync('ann'));
  const anna = store.dispatch(getAllChatUserDataAsync('anna'));
  // An offset of 30 means a later page, and `inProgress` is still true from the search, so the
  // loader returns before it sends a request.
  expect(await store.dispatch(getAllChatUserDataAsync('', 30, 30))).toBe('dropped');
  resolvers.get('anna')?.([user(2)]);
  // The search for "anna" already aborted this request and its promise is rejected, so the late
  // answer changes nothing and person 1 never reaches the list.
  resolvers.get('ann')?.([user(1), user(2)]);
  expect([await ann, await anna]).toEqual(['dropped', 'shown']);
  expect(people()).toMatchObject({ peopleIds: [2], inProgress: false, isDirty: false, stopPagination: true });
  // The next start shows the saved directory, so search results must not replace it.
  expect(localStorage.getItem('peopleIds')).toBeNull();
});

it('ignores a response with the people directory after a sign-out', async () => {
  const reading = store.dispatch(getAllChatUserDataAsync());
  // Clears the running read as well as aborting it, so the loader finds that it isn't the newest
  // one and writes neither to the store nor to `localStorage`.
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  resolvers.get('')?.([user(1)]);
  expect(await reading).toBe('dropped');
  expect(people().peopleIds).toEqual([]);
  expect(localStorage.getItem('peopleIds')).toBeNull();
});

it('updates people with the directory’s data, but keeps fields that it doesn’t contain', async () => {
  store.dispatch(addUpdatePeopleData({ id: 7, name: 'Me', type: 'S', points: 12 }));
  store.dispatch(addUpdatePeopleData({ id: 1, name: 'Old', onlineState: '1_IDLE' }));
  const page = store.dispatch(getAllChatUserDataAsync());
  // Person 1 comes without a presence, person 2 with one, and person 3 is new to the store. User 7
  // goes through `keepOwnFields`, which prefers the known type.
  resolvers.get('')?.([user(7), user(1), user(2, { presence_state: 'online' }), user(3)]);
  await page;
  const { peopleById } = people();
  expect(peopleById.get(7)).toMatchObject({ name: 'Person 7', type: 'S', points: 12 });
  expect(peopleById.get(1)).toMatchObject({ name: 'Person 1', onlineState: '1_IDLE' });
  expect(peopleById.get(2)).toMatchObject({ onlineState: '0_ONLINE', presenceId: 3, hasDefaultImage: true });
  // There is no earlier record to keep values from, so the missing fields are null.
  expect(peopleById.get(3)).toMatchObject({ onlineState: null, photo: null, lastActiveAt: null });
});

it('keeps a presence that changed while the directory was loading', async () => {
  store.dispatch(addUpdatePeopleData({ id: 1, name: 'Ann', onlineState: '9_OFFLINE' }));
  const page = store.dispatch(getAllChatUserDataAsync());
  // Arrives between request and response. The loader compares the record from before the request
  // ('9_OFFLINE') with the current one ('0_ONLINE'), and because they differ, the current presence
  // beats the response. Person 2 has no record at either moment and takes the response's value.
  store.dispatch(addUpdatePeopleData({ id: 1, onlineState: '0_ONLINE', presenceId: 3 }));
  resolvers.get('')?.([user(1, { presence_state: 'offline' }), user(2, { presence_state: 'offline' })]);
  await page;
  const { peopleById } = people();
  expect([1, 2].map((id) => peopleById.get(id)?.onlineState)).toEqual(['0_ONLINE', '9_OFFLINE']);
});

it('keeps the known presence of a person when their profile is loaded', async () => {
  store.dispatch(addUpdatePeopleData({ id: 1, name: 'Old', onlineState: '0_ONLINE', statusMsg: 'Here' }));
  // Answers just the next request, at once and without a resolver.
  get.mockResolvedValueOnce({ user: { id: 1, name: 'New', avatar_url: 'https://acme.example/1.png' } });
  await store.dispatch(getPeopleDataAsync('1'));
  const photo = 'https://acme.example/1.png';
  expect(people().peopleById.get(1)).toMatchObject({ name: 'New', photo, onlineState: '0_ONLINE', statusMsg: 'Here' });
  // 'x' doesn't parse to a number, so the loader returns before sending anything and the count
  // stays at 1.
  await store.dispatch(getPeopleDataAsync('x'));
  expect(get).toHaveBeenCalledTimes(1);
});

it('keeps the user’s own type and points when their profile is loaded', async () => {
  store.dispatch(addUpdatePeopleData({ id: 7, name: 'Old', type: 'S', points: 12 }));
  get.mockResolvedValueOnce({ user: { id: 7, name: 'New' } });
  // The id equals the signed-in user's, so the profile is merged with the known record before it
  // is stored.
  await store.dispatch(getPeopleDataAsync(7));
  expect(people().peopleById.get(7)).toMatchObject({ name: 'New', type: 'S', points: 12 });
});

it('finds known people by any part of their name, ignoring accents', () => {
  const known = ['Zoë Ånström', 'Ana Berg', 'Jo Anders', 'Hannah Li'];
  // Ids are the index plus 1, so `known[id - 1]` below turns a found id back into its name.
  for (const [index, name] of known.entries()) store.dispatch(addUpdatePeopleData({ id: index + 1, name }));
  const found = findKnownPeople(people().peopleById, 'an').map((id) => known[id - 1]);
  // The first three have a word that begins with "an", with "Å" counting as "A", and are in order
  // of name. "Hannah" has it only inside the word, so she comes last.
  expect(found).toEqual(['Ana Berg', 'Jo Anders', 'Zoë Ånström', 'Hannah Li']);
});

it('sorts people by presence, then by name', () => {
  const sorted = [
    { name: 'Zed', onlineState: '0_ONLINE' as const },
    { name: 'Ana', onlineState: null },
    { name: '&amp;', onlineState: '1_IDLE' as const },
    { name: 'éva', onlineState: '0_ONLINE_BUSY' as const },
  ].sort(comparePeopleByPresence);
  // The ranks are 0 for Zed and éva, 1 for '&amp;' and 9 for Ana, whose presence is null. The tie
  // at 0 is settled by name, where "é" sorts before "Z".
  expect(sorted.map(({ name }) => name)).toEqual(['éva', 'Zed', '&amp;', 'Ana']);
});
