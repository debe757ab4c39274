// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { listViewChanged, meetingsLoaded, notebooksLoaded } from '../aiNotepadSlice';
import { selectMeetingById, selectMeetingIds, selectNotebooks } from '../notepadSelectors';
import { notepadReconnectedAsync } from '../outbox/notepadReconnectedAsync';
import type { NotepadNotebook } from '../records/notebookRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { deleteNotebookAsync, renameNotebookAsync } from './changeNotebook';
import { moveMeetingToNotebookAsync } from './moveMeetingToNotebookAsync';
import { loadNotebooksAsync } from './notebookThunks';

/**
 * Every test works on this one store, so state left by one test stays until `beforeEach` replaces
 * it.
 */
const { dispatch, getState } = store;
let toast: ReturnType<typeof vi.spyOn>;
/**
 * Reads the store at the time of the call, so a mocked service method can use it to check what is
 * shown while its request is still running.
 */
const titles = () => selectNotebooks(getState()).items.map(({ title }) => title);
const inTeam = { notebook_id: 1, notebook: { id: 1, name: 'Team' } };

beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  // Without a list, `loadNotebooksAsync` dispatches `notebooksUnavailable` and returns before it
  // caches anything. Tests that need a list from the server replace this mock.
  vi.spyOn(service, 'listNotebooks').mockResolvedValue(undefined);
  const notebooks = [
    { id: 1, title: 'Team', noteCount: 2 },
    { id: 2, title: 'Ideas', noteCount: 0 },
  ];
  dispatch(notebooksLoaded({ notebooks }));
  // Notes 6 and 5 are both in Team, and the loaded list is limited to notebook 1. A note that
  // moves to notebook 2 therefore has to leave the list.
  const meetings = [aNote(6, inTeam), aNote(5, inTeam)];
  dispatch(meetingsLoaded({ meetings, page: 1, hasMore: false, scope: { notebookId: 1 } }));
});

test('puts a note back into the list when the server refuses to move it', async () => {
  const move = vi.spyOn(service, 'moveMeetingToNotebook');
  // The mock runs while the move is pending. By then note 5 is already gone from the list, which
  // leaves [6], and only afterwards does the 403 undo that.
  move.mockImplementation(async () => {
    expect(selectMeetingIds(getState())).toEqual([6]);
    throw new AiNotepadApiError('forbidden', '', { status: 403 });
  });
  expect(await dispatch(moveMeetingToNotebookAsync(5, 2))).toBe(false);
  // The note returns to its old place behind note 6, and its own `notebook` field is restored too.
  expect([selectMeetingIds(getState()), selectMeetingById(getState(), 5)?.notebook]).toEqual([[6, 5], inTeam.notebook]);
  expect(toast).toHaveBeenLastCalledWith('ai_notepad_move_forbidden', 'error');

  move.mockResolvedValue(aNote(5, { notebook_id: 2, notebook: { id: 2, name: 'Ideas' } }));
  expect(await dispatch(moveMeetingToNotebookAsync(5, 2))).toBe(true);
  expect(toast).toHaveBeenLastCalledWith('Moved to Ideas.', 'success');
  // Note 5 is already in notebook 2, given here as text. The move returns false and sends no
  // request, so the count stays at the two earlier calls.
  expect(await dispatch(moveMeetingToNotebookAsync(5, '2'))).toBe(false);
  expect(move).toHaveBeenCalledTimes(2);
});

// The cases are a blank name, a name without word characters, a name one character over the limit
// of 120, and a name that matches Ideas once spaces and case are ignored. The last message quotes
// the name as typed, but trimmed.
test.each([
  [' ', 'ai_notepad_rename_notebook_blank'],
  ['!?', 'ai_notepad_new_notebook_needs_words'],
  ['x'.repeat(121), 'A notebook name can be at most 120 characters.'],
  [' IDEAS ', 'A notebook named “IDEAS” already exists. Choose a different name.'],
])('rejects the notebook name %j', async (title, reason) => {
  // The spy has no replacement, so a call would reach the real method. The last expectation proves
  // that the name is rejected before that.
  const rename = vi.spyOn(service, 'renameNotebook');
  expect(await dispatch(renameNotebookAsync(1, title))).toBe(false);
  expect(toast).toHaveBeenCalledExactlyOnceWith(reason, 'error');
  expect(rename).not.toHaveBeenCalled();
});

test('renames a notebook at once, and restores the old name when the server rejects the change', async () => {
  vi.spyOn(service, 'renameNotebook').mockImplementation(async () => {
    // The new name is shown before the server answers, with outer spaces removed and inner ones
    // reduced to one.
    expect(titles()).toEqual(['Big Team', 'Ideas']);
    throw new AiNotepadApiError('taken', '', { status: 422 });
  });
  expect(await dispatch(renameNotebookAsync(1, ' Big   Team '))).toBe(false);
  expect(titles()).toEqual(['Team', 'Ideas']);
  // A notebook's name is held twice, as `title` in the list and as `name` in each of its notes, so
  // both must be restored.
  expect(selectMeetingById(getState(), 5)?.notebook?.name).toBe('Team');
  expect(toast).toHaveBeenLastCalledWith('ai_notepad_rename_notebook_taken', 'error');
});

test('keeps the notes of a deleted notebook, and restores the notebook when the server refuses to delete it', async () => {
  // Only the first call fails. The second one gets the value that is set further down.
  const remove = vi.spyOn(service, 'deleteNotebook').mockRejectedValueOnce(new Error('down'));
  dispatch(listViewChanged({ selection: { kind: 'notebook', id: 1 } }));
  expect(await dispatch(deleteNotebookAsync(1))).toBe(false);
  expect([titles(), selectMeetingById(getState(), 5)?.notebook_id]).toEqual([['Team', 'Ideas'], 1]);
  remove.mockResolvedValue({ unfiledNotes: 1 });
  expect(await dispatch(deleteNotebookAsync(1))).toBe(true);
  // The note stays in the store, but no longer belongs to a notebook.
  expect([titles(), selectMeetingById(getState(), 5)?.notebook_id]).toEqual([['Ideas'], null]);
  // The message follows the server's `unfiledNotes` of 1, hence the singular, and not the
  // notebook's `noteCount` of 2.
  expect(toast).toHaveBeenLastCalledWith('Deleted Team. Its note is still in All Notes.', 'success');
});

test('ignores an outdated list of notebooks that arrives while a notebook is being renamed or deleted', async () => {
  const before = selectNotebooks(getState()).items;
  // Dispatches the old list directly instead of through `loadNotebooksAsync`, so that function's
  // check of the request order can't be what keeps the list right here.
  const readBefore = async () => void dispatch(notebooksLoaded({ notebooks: before }));
  vi.spyOn(service, 'renameNotebook').mockImplementation(async (_token, id, title) => {
    await readBefore();
    return { id, title };
  });
  await dispatch(renameNotebookAsync(1, 'Crew'));
  // The outdated list still said Team, yet the new name stays.
  expect(titles()).toEqual(['Crew', 'Ideas']);
  vi.spyOn(service, 'deleteNotebook').mockImplementation(async () => {
    // This list still contains notebook 1, which must not reappear.
    await readBefore();
    return { unfiledNotes: 0 };
  });
  await dispatch(deleteNotebookAsync(1));
  expect(titles()).toEqual(['Ideas']);
});

test('shows the newest list of notebooks when responses arrive in the wrong order', async () => {
  const resolvers: Array<(notebooks: NotepadNotebook[]) => void> = [];
  // Each request stays open until the test resolves it. The resolvers are stored in the order of
  // the requests.
  vi.spyOn(service, 'listNotebooks').mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
  const reads = [dispatch(loadNotebooksAsync()), dispatch(loadNotebooksAsync())];
  // The later request is answered first, so its number becomes `lastShown`. The earlier one has a
  // smaller number and is dropped. Otherwise its empty list would replace New.
  resolvers[1]?.([{ id: 3, title: 'New' }]);
  resolvers[0]?.([]);
  await Promise.all(reads);
  expect(titles()).toEqual(['New']);
});

test('loads the notebooks again when the connection is back', async () => {
  vi.spyOn(service, 'listMeetings').mockResolvedValue({ meetings: [] } as never);
  vi.spyOn(service, 'listNotebooks').mockResolvedValue([{ id: 3, title: 'New' }]);
  await dispatch(notepadReconnectedAsync());
  // Polls, so the test doesn't depend on the notebooks being there as soon as the reconnect thunk
  // resolves.
  await vi.waitFor(() => expect(titles()).toEqual(['New']));
});
