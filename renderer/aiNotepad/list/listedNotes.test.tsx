// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { listViewChanged, meetingPushed, meetingSelected, meetingsLoaded, meetingUpserted } from '../aiNotepadSlice';
import type { NotepadMeeting } from '../records/meetingRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import type { ListScope } from '../state/listState';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import type { ListSelection } from './listViewStorage';
import { RecentMeetingsListContainer } from './RecentMeetingsListContainer';
import { selectIsGoneFromList } from './selectIsGoneFromList';
import { useListedNotes } from './useListedNotes';

/**
 * The tests of this file share this one store, so what a test dispatches stays in it until
 * `beforeEach` resets the state.
 */
const { dispatch } = store;
/**
 * Result of the hook at the last render of `List`, so read it only after a `draw`.
 */
let shown: ReturnType<typeof useListedNotes>;
function List({ query = '', scope = {} }: { query?: string; scope?: ListScope }) {
  shown = useListedNotes(query, scope, 'edited');
  return null;
}
const ids = () => shown.rows.map(({ id }) => id);
/**
 * `day` must be a single digit, because the date has a fixed 0 before it: day 3 becomes
 * 2026-01-03. A higher day is a later edit.
 */
const edited = (id: number, day: number, fields: Partial<NotepadMeeting> = {}) =>
  aNote(id, { updated_at: `2026-01-0${day}T00:00:00Z`, has_ai_lifecycle: false, ...fields });
/**
 * Puts a first page into the store as a response for `scope`, without calling the service. `act`
 * lets `List` render again before the test reads `shown`.
 */
const respondWith = (meetings: NotepadMeeting[], scope: ListScope) =>
  act(async () => void dispatch(meetingsLoaded({ meetings, page: 1, hasMore: false, scope })));

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
});

it('shows the notes on this device until the server has sent the list', async () => {
  const draw = pageForTest();
  await respondWith([edited(1, 1, { deleted_at: '2026-01-02' })], { view: 'trash' });
  // These notes are known on the device, but no list response has contained them. Note 4 is the
  // oldest of them and pinned.
  for (const note of [edited(2, 2), edited(3, 3, { notebook_id: 7 }), edited(4, 1, { pinned: true })])
    dispatch(meetingPushed({ meeting: note, created: false }));
  await draw(<List scope={{ view: 'trash' }} />);
  expect([ids(), shown.isUnread]).toEqual([[1], false]);
  await draw(<List />);
  // The store still holds the response for the trash, so this list is built from the notes on the
  // device: pinned note 4 first, then 3 and 2 by date. Note 1 is left out because it is deleted.
  expect([ids(), shown.isUnread]).toEqual([[4, 3, 2], true]);
  await draw(<List scope={{ notebookId: 7 }} />);
  expect(ids()).toEqual([3]);
  // Only the server knows which notes others have shared.
  await draw(<List scope={{ filter: 'shared' }} />);
  expect([ids(), shown.isUnread]).toEqual([[], true]);
  await respondWith([edited(2, 2)], { filter: 'shared' });
  expect([ids(), shown.isUnread]).toEqual([[2], false]);
});

it.each<[string, ListScope]>([
  ['in the trash', { view: 'trash' }],
  ['among the notes of others', { filter: 'shared' }],
  ['in a notebook that doesn’t contain them', { notebookId: 7 }],
])('does not show the user’s new notes %s', async (_name, scope) => {
  const draw = pageForTest();
  await signInToNotes(7);
  // Makes note 1 fit the scope of the case: `deleted_at` is set only for the trash and
  // `notebook_id` only for the notebook. Its owner is 8 in all cases, while user 7 is signed in.
  const fields = {
    deleted_at: scope.view && '2026-01-02',
    owner_user_id: '8',
    notebook_id: scope.notebookId as number,
  };
  await respondWith([edited(1, 1, fields)], scope);
  await draw(<List scope={scope} />);
  for (const id of ['local-1', 3])
    await act(async () => void dispatch(meetingUpserted(aNote(id, { owner_user_id: '7' }))));
  expect(ids()).toEqual([1]);
  await respondWith([edited(2, 2)], {});
  await draw(<List />);
  // The note with the local ID stays, although the response doesn't contain it. Note 3 has a
  // numeric ID and is not in the response, so it isn't listed.
  expect(ids()).toEqual(['local-1', 2]);
});

it('search results on this device keep their order when the server adds more', async () => {
  const draw = pageForTest();
  await respondWith([edited(1, 3, { title: 'Red tent' }), edited(2, 2, { title: 'Stove' })], {});
  dispatch(meetingPushed({ meeting: edited(3, 1, { notes_html: '<p>A tent for two</p>' }), created: false }));
  await draw(<List query="t" />);
  // All three notes contain a "t", and for this single letter the list doesn't wait for the
  // server.
  expect([ids(), shown.pending]).toEqual([[1, 2, 3], false]);
  await draw(<List query="tent" />);
  expect([ids(), shown.pending]).toEqual([[1, 3], true]);
  const found = [edited(5, 5, { pinned: true }), edited(4, 4), edited(3, 1), edited(1, 3, { title: 'Red tent' })];
  await respondWith(found, { q: 'tent' });
  // Notes 1 and 3 keep their places, although the server sends 3 before 1. Note 4 goes below them
  // despite its later date, so that rows don't jump. Only pinned note 5 goes to the top.
  expect([ids(), shown.pending]).toEqual([[5, 1, 3, 4], false]);
  await draw(<List query="" />);
  // The last response belongs to the search for "tent", so the full list counts as unread again.
  // Note 2 was not in that response but is still on the device.
  expect(shown.isUnread).toBe(true);
  expect(ids()).toContain(2);
});

it('a note stays open if it may be on a page of the list that the server has not sent yet', async () => {
  const isGone = () => selectIsGoneFromList(store.getState());
  const goTo = (selection: ListSelection, query = '') => dispatch(listViewChanged({ selection, query }));
  await respondWith([edited(1, 1, { notebook_id: 7 })], { notebookId: 7 });
  dispatch(meetingPushed({ meeting: edited(2, 2, { title: 'Stove' }), created: false }));
  // Offline there is no response, and the list shows the notes on this device.
  goTo({ kind: 'view', key: 'all' });
  dispatch(meetingSelected({ meetingId: 2 }));
  expect(isGone()).toBe(false);
  // The server's first page doesn't contain the open note. It may be on a later page, so the note stays open.
  await respondWith([edited(3, 3)], {});
  expect(isGone()).toBe(false);
  goTo({ kind: 'view', key: 'all' }, 'stove');
  await respondWith([edited(3, 3)], { q: 'stove' });
  // The response lacks note 2, but its title "Stove" matches the search on this device.
  expect(isGone()).toBe(false);
  goTo({ kind: 'view', key: 'all' }, 'tent');
  await respondWith([edited(3, 3)], { q: 'tent' });
  // Neither the server's response nor the title of note 2 matches "tent", so the note is gone.
  expect(isGone()).toBe(true);
  // Until the server has responded to the next search, the list already shows what is found on this device.
  goTo({ kind: 'view', key: 'all' }, 'stove');
  expect(isGone()).toBe(false);
  goTo({ kind: 'notebook', id: 7 });
  // The last response is still the one for "tent", which says nothing about notebook 7.
  expect(isGone()).toBe(false);
  await respondWith([edited(1, 1, { notebook_id: 7 })], { notebookId: 7 });
  expect(isGone()).toBe(true);
});

it('loads the next page of the current search, not of the list that was shown before', async () => {
  await signInToNotes();
  AppNav.Set('useAiNotepad', 'true');
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: (entries: { isIntersecting: boolean }[]) => void) {}
      /**
       * Reports at once that the observed element is visible, as if the user had scrolled to the
       * end of the list. That makes the list ask for its next page without scrolling.
       */
      observe() {
        this.tell([{ isIntersecting: true }]);
      }
      disconnect() {}
    },
  );
  // Keeps each response back until `respondToAll`, so that a request can still be running when the
  // search changes.
  const resolvers: Array<() => void> = [];
  const ask = vi.spyOn(aiNotepadService, 'listMeetings').mockImplementation(
    (_token, { q, page = 1 } = {}) =>
      new Promise((resolve) => {
        // The cursor equals this ID and so tells which list it came from: page 2 of the full list
        // gives 2, page 1 of the search gives 101.
        const id = (q ? 100 : 0) + page;
        const meetings = [aNote(id, { title: 'Tent' })];
        resolvers.push(() => resolve({ meetings, nextCursor: id, hasMore: page < 3 }));
      }),
  );
  const asked = () => ask.mock.calls.map(([, options]) => `${options?.q ?? ''} ${options?.page} ${options?.cursor}`);
  const respondToAll = () =>
    act(async () => {
      // `splice(0)` empties the array first, so requests that are made during these responses wait
      // for the next call.
      for (const respond of resolvers.splice(0)) respond();
    });
  const draw = pageForTest();
  const list = { sort: 'edited', onClearSearch() {}, onDropFiles() {} } as const;
  await draw(<RecentMeetingsListContainer {...list} />);
  await respondToAll();
  await respondToAll();
  await draw(<RecentMeetingsListContainer {...list} q="tent" liveQuery="tent" />);
  await respondToAll();
  // Page 3 of the full list is still unanswered when the search starts. Its late response must not
  // affect the search, whose second page therefore uses cursor 101, from the search's own first
  // page.
  expect(asked()).toEqual([' 1 null', ' 2 1', ' 3 2', 'tent 1 null', 'tent 2 101']);
});
