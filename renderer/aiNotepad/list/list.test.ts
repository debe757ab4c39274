// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import {
  listViewChanged,
  meetingDeleted,
  meetingIdReconciled,
  meetingPushed,
  meetingUpserted,
  noteDraftChanged,
  noteEditorOpened,
} from '../aiNotepadSlice';
import { openNoteInPanel } from '../opening/openNoteInPanel';
import { rememberServerId } from '../outbox/serverIds';
import type { NotepadListPage } from '../records/meetingRecords';
import { saveNoteNow } from '../saving/saveNote';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { convertToMeetingNoteAsync, renameMeetingAsync, setMeetingPinnedAsync } from './changeMeeting';
import { deleteMeetingAsync } from './deleteMeetingAsync';
import { defaultListView, saveListView } from './listViewStorage';
import { loadMeetingsAsync } from './loadMeetingsAsync';
import { showMeetingAsync } from './showMeetingAsync';

const { dispatch, getState } = store;
/**
 * Reads the state anew on each call. The store replaces its state with each change, so a value
 * kept from before a dispatch would be out of date.
 */
const notepad = () => getState().aiNotepad;
/**
 * Builds the server's response with one note for each ID, in the given order. It is the last page
 * unless a test overrides `hasMore`.
 */
const page = (...ids: number[]): NotepadListPage => ({
  meetings: ids.map((id) => aNote(id)),
  nextCursor: null,
  hasMore: false,
});

// All tests of this file share one store, so each begins by signing in. The arrow function returns
// the result of `signInToNotes`, which lets Vitest wait for it.
beforeEach(() => signInToNotes());

describe('the list of notes', () => {
  it('the list shows the response to the latest request, even if an earlier request gets its response later', async () => {
    const resolvers: Array<(response: NotepadListPage) => void> = [];
    const ask = vi
      .spyOn(service, 'listMeetings')
      .mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
    const first = dispatch(loadMeetingsAsync('t', { q: 'a' }));
    const second = dispatch(loadMeetingsAsync('t', { q: 'ab' }));
    const same = dispatch(loadMeetingsAsync('t', { q: 'ab' }));
    // There are three loads but two requests: the third load has the same search as the second,
    // which is still running, so it shares that request.
    expect(ask).toHaveBeenCalledTimes(2);
    // The responses arrive in reverse order. Note 1, from the search "a", comes last and must not
    // replace note 2.
    resolvers[1]?.(page(2));
    resolvers[0]?.(page(1));
    await Promise.all([first, second, same]);
    expect(notepad().meetings).toMatchObject({ allIds: [2], scope: { q: 'ab' } });
  });

  it('if the list is reloaded while its second page is loading, requests that page again', async () => {
    const resolvers: Array<(response: NotepadListPage) => void> = [];
    vi.spyOn(service, 'listMeetings').mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
    const loads = [{ page: 2 }, { page: 1 }, { page: 2 }].map((asked) => dispatch(loadMeetingsAsync('t', asked)));
    // The ID of each note is the index of its request. Note 0 answers the first request for page
    // 2, which the reload of page 1 has made obsolete, so it must not appear. Note 2 can only come
    // from a third request, which means that the last load may not share the first one.
    for (const [at, resolve] of resolvers.entries()) resolve(page(at));
    await Promise.all(loads);
    expect(notepad().meetings.allIds).toEqual([1, 2]);
  });

  it.each(['during', 'after'])('a note that is deleted %s a page’s request doesn’t hide another one', async (when) => {
    const notes = [1, 2, 3, 4, 5, 6];
    // Acts as a server with two notes per page, cut from `notes` at the time of the request. Page
    // 2 is `slice(2, 4)`, which is notes 3 and 4 as long as nothing has been deleted.
    vi.spyOn(service, 'listMeetings').mockImplementation(async (_token, { page: number = 1 } = {}) => ({
      ...page(...notes.slice(number * 2 - 2, number * 2)),
      hasMore: number * 2 < notes.length,
    }));
    await dispatch(loadMeetingsAsync('t'));
    const second = dispatch(loadMeetingsAsync('t', { page: 2 }));
    if (when === 'after') await second;
    // `shift` removes note 1 from the server's list, and the action removes it from the store.
    // From now on, each later note is one place further forward on the server.
    dispatch(meetingDeleted(notes.shift() as number));
    await second;
    // Page 3 is now `slice(4, 6)` of the notes 2 to 6, which holds just note 6. Note 5 has moved
    // to page 2, so appending page 3 alone would leave it out.
    await dispatch(loadMeetingsAsync('t', { page: 3 }));
    expect(notepad().meetings.allIds).toEqual([2, 3, 4, 5, 6]);
  });

  it('a note that is created while its notebook is loading is in the list, although the response lacks it', async () => {
    const ask = vi.spyOn(service, 'listMeetings').mockResolvedValueOnce(page(1, 2));
    await dispatch(loadMeetingsAsync('t'));
    // The note is created inside the mock, so after the request has been sent and before its
    // response is there. Note 9 must stay in front of the loaded notes, whereas note 1 of the
    // previous list must go.
    ask.mockImplementationOnce(async () => {
      dispatch(meetingPushed({ meeting: aNote(9, { notebook_id: 3 }), created: true }));
      return page(2);
    });
    await dispatch(loadMeetingsAsync('t', { notebookId: 3 }));
    expect(notepad().meetings.allIds).toEqual([9, 2]);
  });

  it('ignores a list of notes that arrives after another user has signed in', async () => {
    let respond: (response: NotepadListPage) => void = () => {};
    vi.spyOn(service, 'listMeetings').mockImplementation(
      () =>
        new Promise((resolve) => {
          respond = resolve;
        }),
    );
    const load = dispatch(loadMeetingsAsync('t'));
    // The user changes while the request is open. The response still arrives, but it belongs to
    // the previous user and must not fill the list of the new one.
    await signInToNotes(8);
    respond(page(1));
    await load;
    expect(notepad().meetings.allIds).toEqual([]);
  });
});

it('shows a note when its text has loaded', async () => {
  dispatch(meetingUpserted(aNote(1, { has_ai_lifecycle: false })));
  dispatch(meetingUpserted(aNote(2, { has_ai_lifecycle: false, notes_html: '' })));
  const read = vi.spyOn(service, 'getMeeting').mockImplementation(async (_token, id) => aNote(id, { notes_html: 'a' }));
  await dispatch(showMeetingAsync('t', 1));
  expect([notepad().shownMeetingId, read.mock.calls.length]).toEqual([1, 1]);
  // This call isn't awaited, so that two notes are being opened at the same time. The one that was
  // asked for last must be shown, whichever text loads first.
  const slow = dispatch(showMeetingAsync('t', 1));
  await dispatch(showMeetingAsync('t', 2));
  await slow;
  expect(notepad().shownMeetingId).toBe(2);
});

it.each([
  ['edited', [2, 1]],
  ['title', [1]],
])(
  'an older note that the user edits appears at the top of the list only if the last edited notes come first (%s)',
  async (sort, listed) => {
    // The server has more notes than it has sent, so note 2 can be missing from the loaded page
    // although it exists.
    vi.spyOn(service, 'listMeetings').mockResolvedValue({ ...page(1), hasMore: true });
    await dispatch(loadMeetingsAsync('t', { sort }));
    const note = aNote(2, { notes_html: '<p>a</p>' });
    vi.spyOn(service, 'getMeeting').mockResolvedValue(note);
    vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
    // With `created: false`, the note is known to the store but isn't treated as new. In the list
    // sorted by title it stays out even after it is saved.
    dispatch(meetingPushed({ meeting: note, created: false }));
    dispatch(noteEditorOpened({ meetingId: 2, notes: '<p>a</p>' }));
    // The draft has to differ from the text with which the editor was opened, so that there is a
    // change to save.
    dispatch(noteDraftChanged({ meetingId: 2, draft: `<p>a ${sort}</p>` }));
    await dispatch(saveNoteNow(2));
    expect(notepad().meetings.allIds).toEqual(listed);
  },
);

it('opens a note that is not in the current list', async () => {
  // A surface is selected instead of a list of notes. Opening a note must switch back to the view
  // of all notes, yet must not add note 2 to the list.
  dispatch(listViewChanged({ selection: { kind: 'surface', key: 'settings' } }));
  dispatch(meetingUpserted(aNote(1)));
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(2, { has_ai_lifecycle: false, notes_html: 'a' }));
  await dispatch(openNoteInPanel(2));
  expect(notepad()).toMatchObject({
    shownMeetingId: 2,
    selectedOutsideList: true,
    listView: { selection: { kind: 'view', key: 'all' } },
    meetings: { allIds: [1] },
  });
});

it('when the first note after a start is opened from Today, does not show the note of the last run meanwhile', () => {
  dispatch(meetingUpserted(aNote(8)));
  saveListView('7@acme', { ...defaultListView, openNoteId: 8 });
  // This request never ends, which keeps the test in the time before the text of note 9 is there.
  // Nothing may be shown then, not even note 8, which was stored as the open note.
  // `restoreListView` selects the stored note only if no other is selected.
  vi.spyOn(service, 'getMeeting').mockReturnValue(new Promise(() => {}));
  void dispatch(openNoteInPanel(9));
  expect(notepad()).toMatchObject({ selectedMeetingId: 9, shownMeetingId: null, listView: { restored: true } });
});

it('saves the latest text before a note is converted to a meeting note', async () => {
  const calls: string[] = [];
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(1, { notes_html: '<p>a</p>' }));
  // Both mocks write to the same array, so it records the order of the requests. If the conversion
  // came first, the text typed last would not be on the server yet.
  vi.spyOn(service, 'updateMeetingNotes').mockImplementation(async (_token, _id, html) => void calls.push(html));
  vi.spyOn(service, 'convertToMeetingNote').mockImplementation(async () => void calls.push('convert'));
  dispatch(noteEditorOpened({ meetingId: 1, notes: '<p>a</p>' }));
  dispatch(noteDraftChanged({ meetingId: 1, draft: '<p>a b</p>' }));
  await dispatch(convertToMeetingNoteAsync(1));
  expect(calls).toEqual(['<p>a b</p>', 'convert']);
});

it('restores the old title if the server rejects the new one', async () => {
  dispatch(meetingUpserted(aNote(1, { title: 'Old' })));
  vi.spyOn(service, 'renameMeeting').mockRejectedValue(new AiNotepadApiError('forbidden', 'No.', { status: 403 }));
  // Without the spaces around it, this is the title that the note already has. So nothing is sent,
  // and the result is false, as it is for a rejected title.
  expect(await dispatch(renameMeetingAsync(1, ' Old '))).toBe(false);
  expect(service.renameMeeting).not.toHaveBeenCalled();
  const renaming = dispatch(renameMeetingAsync(1, 'New'));
  // Checked before the response is awaited: the new title is visible at once, and the old one
  // returns only when the request fails.
  expect(notepad().meetings.byId.get(1)?.title).toBe('New');
  expect(await renaming).toBe(false);
  expect(notepad().meetings.byId.get(1)?.title).toBe('Old');
});

it('pins a note at once, and unpins it if the request fails', async () => {
  dispatch(meetingUpserted(aNote(1, { pinned: false })));
  vi.spyOn(service, 'setMeetingPinned').mockRejectedValue(new Error('offline'));
  const pinning = dispatch(setMeetingPinnedAsync(1, true));
  expect(notepad().meetings.byId.get(1)?.pinned).toBe(true);
  // Unlike a rename, which returns false, a failed pin passes the error on to the caller. The old
  // value must be back by then.
  await expect(pinning).rejects.toThrow('offline');
  expect(notepad().meetings.byId.get(1)?.pinned).toBe(false);
});

it('shows that a note is being deleted, and ignores "Delete" until the server has responded', async () => {
  dispatch(meetingUpserted(aNote(5)));
  let fail = (_reason: Error) => {};
  // A promise runs its function immediately, so `fail` is already the real `reject` when the
  // deletion starts. The test decides when the server responds.
  const response = new Promise<never>((_, reject) => (fail = reject));
  vi.spyOn(service, 'deleteMeeting').mockReturnValue(response);
  const deleting = dispatch(deleteMeetingAsync(5));
  // The second call must end while the first is still waiting. If it waited for the same response,
  // the test would stop here, because `fail` is called further down.
  await dispatch(deleteMeetingAsync(5));
  // The IDs are stored as text, although the note has the number 5.
  expect(notepad().leavingNotes).toEqual(['5']);
  fail(new Error('offline'));
  await expect(deleting).rejects.toThrow('offline');
  expect(service.deleteMeeting).toHaveBeenCalledOnce();
  expect(notepad().leavingNotes).toEqual([]);
});

it('still shows that a new note is being deleted when it gets its server ID', async () => {
  dispatch(meetingUpserted(aNote('local-6')));
  vi.spyOn(service, 'deleteMeeting').mockRejectedValue(new Error('offline'));
  const deleting = dispatch(deleteMeetingAsync('local-6'));
  // The server ID is registered before the store replaces the note, while the deletion is still
  // running.
  rememberServerId('local-6', 6);
  dispatch(meetingIdReconciled({ localId: 'local-6', serverId: 6, meeting: aNote(6) }));
  expect(notepad().leavingNotes).toEqual(['6']);
  await expect(deleting).rejects.toThrow('offline');
  // The deletion began with `local-6`, but the entry is now called `6`. Removing the entry under
  // the old ID would leave the note marked as being deleted forever.
  expect(notepad().leavingNotes).toEqual([]);
});
