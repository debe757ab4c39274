// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import * as toasts from '../../foundation/utils/showToast';
import { meetingSelected, noteDraftChanged } from '../aiNotepadSlice';
import { cacheDetail, hydrate } from '../notesCache/cacheThunks';
import type { NotepadMeeting } from '../records/meetingRecords';
import { selectMeetingListPinnedFirst } from '../selectors/meetingSelectors';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { setMeetingPinnedAsync } from './changeMeeting';
import { deleteMeetingAsync, restoreMeetingAsync } from './deleteMeetingAsync';
import { loadMeetingsAsync } from './loadMeetingsAsync';

const { dispatch, getState } = store;
const listed = () => getState().aiNotepad.meetings.allIds;
const PAGE = 3;
/**
 * The notes on the simulated server. The mocks read this variable when they are called, so
 * assigning a new array changes the next response.
 */
let server: NotepadMeeting[];

/** Notes with higher IDs are newer. */
const notes = (...ids: number[]) =>
  ids.map((id) => aNote(id, { updated_at: `2026-01-${10 + id}T00:00:00Z`, has_ai_lifecycle: false }));
/**
 * The cursor is simply an index into `server`. With the six initial notes, index 0 gives 9, 8, 7
 * with cursor 3 and `hasMore` true, and index 3 gives 6, 5, 4 with `hasMore` false. The slice is a
 * copy, so a response that was created early keeps its old notes.
 */
const responseFrom = (from = 0) => ({
  meetings: server.slice(from, from + PAGE),
  nextCursor: from + PAGE,
  hasMore: server.length > from + PAGE,
});
/**
 * Passes no cursor, so `loadMeetingsAsync` takes the one from the store for every page after the
 * first. The mock ignores `view`, so tests of the trash set `server` themselves.
 */
const read = (page = 1, view?: string) => dispatch(loadMeetingsAsync('t', { sort: 'edited', page, view }));

/** Starts the app again, without loading the notes that are stored on this device. */
async function startAnew(): Promise<void> {
  // `loadMeetingsAsync` doesn't wait until the loaded notes are stored on the device, so that work
  // has to finish before the state is reset.
  await settle();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
}
async function restart(): Promise<void> {
  await startAnew();
  // Brings the stored notes back without a request, so a test can check what the device alone
  // remembers.
  await dispatch(hydrate());
}

beforeEach(async () => {
  await signInToNotes();
  server = notes(9, 8, 7, 6, 5, 4);
  vi.spyOn(service, 'listMeetings').mockImplementation(async (_token, { cursor } = {}) => responseFrom(cursor ?? 0));
  vi.spyOn(service, 'listNotebooks').mockResolvedValue([]);
  vi.spyOn(service, 'deleteMeeting').mockImplementation(async (_token, id) => {
    server = server.filter((note) => note.id !== id);
  });
  await read();
  // Has to follow the first page, whose cursor it uses. Each test then starts with 9, 8, 7, 6, 5,
  // 4 in the list.
  await read(2);
});

it('a deleted note does not come back at the next start', async () => {
  await dispatch(deleteMeetingAsync(5));
  await restart();
  expect(listed()).toEqual([9, 8, 7, 6, 4]);
  await read();
  // The first page contains only 9, 8 and 7. Notes 6 and 4 are older than its last note, so their
  // absence doesn't mean that they were deleted.
  expect(listed()).toEqual([9, 8, 7, 6, 4]);
});

it('a note that was deleted elsewhere disappears when the list is loaded, unless the note is open or being edited', async () => {
  dispatch(meetingSelected({ meetingId: 9 }));
  dispatch(noteDraftChanged({ meetingId: 6, draft: '<p>mine</p>' }));
  server = notes(7, 3, 2, 1);
  await read();
  // The page holds 7, 3 and 2. Notes 8, 5 and 4 are newer than 2 and would be on it if they still
  // existed, so they disappear. Note 9 stays because it is open, and note 6 because it has a
  // draft.
  expect(listed()).toEqual([9, 7, 3, 2, 6]);
});

it('a note that was moved to another notebook elsewhere leaves the list of its old notebook, but is not removed', async () => {
  const inNotebook = () => dispatch(loadMeetingsAsync('t', { sort: 'edited', notebookId: 3 }));
  server = notes(9, 8, 7).map((note) => ({ ...note, notebook_id: 3 }));
  await inNotebook();
  await restart();
  server = server.filter(({ id }) => id !== 8);
  await inNotebook();
  expect(listed()).toEqual([9, 7]);
  // The note is only out of the list. It must stay in the store, because the response for one
  // notebook can't tell a moved note from a deleted one.
  expect(getState().aiNotepad.meetings.byId.has(8)).toBe(true);
});

it('old pinned notes stay at the top, in their order, when the user returns from another list or restarts the app', async () => {
  vi.spyOn(service, 'setMeetingPinned').mockResolvedValue({ pinned: true } as never);
  // Pins one after the other, so that 5 is pinned last and comes before 4.
  for (const id of [4, 5]) await dispatch(setMeetingPinnedAsync(id, true));
  server = [...notes(10).map((note) => ({ ...note, pinned: true })), ...server];
  await read(1, 'trash');
  await read();
  const shown = () => selectMeetingListPinnedFirst(getState()).map(({ id }) => Number(id));
  // Notes 5 and 4 are not on the server's first page of 10, 9, 8 and stay only because they are
  // pinned. Notes 7 and 6 are not on that page either and are missing until the next page is
  // loaded.
  expect(shown()).toEqual([10, 5, 4, 9, 8]);
  await restart();
  expect(shown().slice(0, 3)).toEqual([10, 5, 4]);
});

it('a note that is deleted while the list is loading does not reappear', async () => {
  // Created before the deletion, so this response still contains note 8.
  const late = responseFrom();
  let tell = () => {};
  vi.spyOn(service, 'listMeetings').mockImplementation(
    () =>
      new Promise((resolve) => {
        tell = () => resolve(late);
      }),
  );
  const reading = read();
  await dispatch(deleteMeetingAsync(8));
  tell();
  await reading;
  // `withoutDeletedNotes` compares the state at the request with the state at the response, and so
  // drops note 8 from the late page.
  expect(listed()).toEqual([9, 7, 6, 5, 4]);
});

it('a note whose deletion is undone while the list is loading appears in the list', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  vi.spyOn(service, 'restoreMeeting').mockResolvedValue(undefined);
  const late = responseFrom();
  let respond = () => {};
  // Holds back only the next request. Later ones get the current content of `server` again.
  vi.mocked(service.listMeetings).mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        respond = () => resolve(late);
      }),
  );
  const reading = read();
  await dispatch(deleteMeetingAsync(8));
  server = notes(9, 8, 7);
  // The third argument of the toast holds its undo action, so this is the user's click on undo.
  toast.mock.lastCall?.[2]?.action?.onClick();
  await settle();
  respond();
  await reading;
  await vi.waitFor(() => expect(listed()).toContain(8));
});

it('the list that the user opens right after undoing a deletion stays open', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  vi.spyOn(service, 'restoreMeeting').mockResolvedValue(undefined);
  await dispatch(deleteMeetingAsync(8));
  // The reload after the undo is the next request. While it runs, the user opens the trash, which
  // starts a newer reload, so the older response has to be dropped.
  vi.mocked(service.listMeetings).mockImplementationOnce(async () => {
    await read(1, 'trash');
    return responseFrom();
  });
  toast.mock.lastCall?.[2]?.action?.onClick();
  // The second toast appears after the undo, so the scope is not checked too early.
  await vi.waitFor(() => expect(toast).toHaveBeenCalledTimes(2));
  expect(getState().aiNotepad.meetings.scope?.view).toBe('trash');
});

it('a deleted note appears in the trash, even if the user has opened the trash before the server has responded', async () => {
  let respond = () => {};
  const remove = vi.spyOn(service, 'deleteMeeting').mockImplementation(
    () =>
      new Promise((resolve) => {
        respond = () => resolve(undefined);
      }),
  );
  const deleting = dispatch(deleteMeetingAsync(8));
  // The trash must be opened after the deletion was sent but before it is answered, otherwise the
  // test would miss the case.
  await vi.waitFor(() => expect(remove).toHaveBeenCalled());
  // The server hasn't deleted the note yet, so the trash is loaded empty at first.
  server = [];
  await read(1, 'trash');
  server = [aNote(8, { deleted_at: '2026-01-01' })];
  respond();
  await deleting;
  await vi.waitFor(() => expect(listed()).toEqual([8]));
});

it('a deleted note appears in the trash, even if the list of the trash is still loading when the server has deleted the note', async () => {
  let respond = () => {};
  vi.mocked(service.listMeetings).mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        // This response was created before the deletion. It arrives last, but the empty list must
        // not remain.
        respond = () => resolve({ meetings: [], nextCursor: 0, hasMore: false });
      }),
  );
  const reading = read(1, 'trash');
  vi.mocked(service.deleteMeeting).mockImplementation(async () => {
    server = [aNote(8, { deleted_at: '2026-01-01' })];
  });
  await dispatch(deleteMeetingAsync(8));
  respond();
  await reading;
  await vi.waitFor(() => expect(listed()).toEqual([8]));
});

it.each(['before', 'after'])(
  'a restored note appears in the list that the user opens meanwhile and that loads %s the response',
  async (when) => {
    server = [aNote(2, { deleted_at: '2026-01-01' })];
    await read(1, 'trash');
    server = [aNote(2, { deleted_at: null })];
    let reading = Promise.resolve();
    vi.spyOn(service, 'restoreMeeting').mockImplementation(async () => {
      reading = read();
      // With "before", the list is complete when the server confirms the restoration. With
      // "after", its request is still running then.
      if (when === 'before') await reading;
    });
    await dispatch(restoreMeetingAsync(2));
    await reading;
    // The exact comparison also makes sure that the note isn't listed twice.
    expect(listed()).toEqual([2]);
  },
);

it('after a restart, the list contains no deleted notes, even if the user has opened the trash before', async () => {
  server = [aNote(2, { deleted_at: '2026-01-01' })];
  // Loading the trash stores its notes on the device as well, so note 2 is among the notes that
  // the restart reads.
  await read(1, 'trash');
  server = notes(9, 8);
  await read();
  await restart();
  expect(listed()).not.toContain(2);
});

it('when a user signs out and in again at once, the notes are still there after a restart', async () => {
  // Signs out and in again while this device is still storing the loaded notes.
  await signInToNotes();
  await read();
  await restart();
  // Only the first page was loaded after the second sign-in, so only its three notes are required.
  expect(listed()).toEqual(expect.arrayContaining([9, 8, 7]));
});

it('if the server cannot be reached when the app starts, shows the notes on this device, with the latest at the top', async () => {
  // Stores note 10 as a single note, without it ever having been in a loaded list.
  for (const note of notes(10)) await dispatch(cacheDetail(note));
  await startAnew();
  vi.mocked(service.listMeetings).mockRejectedValueOnce(new Error('down'));
  await read();
  // Nothing but `read` loads the stored notes here: it starts `hydrate` along with the request and
  // waits for it when the request fails. Note 10 was stored last but is on top because of its
  // date.
  expect(listed()).toEqual([10, 9, 8, 7, 6, 5, 4]);
});
