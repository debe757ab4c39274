// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { listViewChanged, meetingUpserted } from '../aiNotepadSlice';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { loadSuggestedChatAsync } from './loadSuggestedChatAsync';
import { openNoteLink } from './noteLinks';

const { dispatch, getState } = store;
let toast: ReturnType<typeof vi.spyOn>;
const selected = () => getState().aiNotepad.selectedMeetingId;

beforeEach(() => {
  vi.restoreAllMocks();
  // Runs the callbacks registered with `atSessionEnd`, such as the one that empties the map of
  // running loads, so that a test can't join a load of the previous one.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
});

test('opens a linked note next to the list of notes', async () => {
  const read = vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5));
  // Starts on the settings, so that the check of the selection below proves that opening a link
  // leads back to the list of all notes.
  dispatch(listViewChanged({ selection: { kind: 'surface', key: 'settings' } }));
  expect(await dispatch(openNoteLink('5'))).toBe(true);
  expect([selected(), getState().navigation.showNotepadPanel]).toEqual([5, true]);
  expect(getState().aiNotepad.listView.selection).toEqual({ kind: 'view', key: 'all' });
  // The linked note is in the store and selected, but it doesn't become a row of the list.
  expect(getState().aiNotepad.meetings.allIds).toEqual([]);
  // The second call finds note 5 in the store, and "5a" is rejected because it isn't a number.
  // Neither sends a request, so one read remains.
  expect([await dispatch(openNoteLink(5)), await dispatch(openNoteLink('5a'))]).toEqual([true, false]);
  expect(read).toHaveBeenCalledOnce();
});

test.each([
  ['chat', navigationSliceActions.selectChat('G1')],
  ['app', navigationSliceActions.toggleDrivePanel(true)],
])(
  'doesn’t open a linked note if the user has switched to another %s while the note was loading',
  async (_place, going) => {
    // A placeholder until the promise below is created, which puts its `resolve` here at once.
    let respond = (_: ReturnType<typeof aNote>) => {};
    vi.spyOn(service, 'getMeeting').mockReturnValue(new Promise((resolve) => (respond = resolve)));
    const opening = dispatch(openNoteLink(5));
    // `openNoteLink` has already recorded the open panel and chat, because it runs up to its first
    // `await` before returning.
    dispatch(going);
    respond(aNote(5));
    // True means that the link has been dealt with, even though no note was selected. False would
    // make the caller open the browser.
    expect([await opening, selected()]).toEqual([true, null]);
  },
);

test('shows a message if the user has no access to a linked note, and returns false if the note cannot be loaded', async () => {
  const read = vi.spyOn(service, 'getMeeting').mockRejectedValueOnce(new AiNotepadApiError('x', '', { status: 404 }));
  expect(await dispatch(openNoteLink(5))).toBe(true);
  expect(toast).toHaveBeenCalledExactlyOnceWith('ai_notepad_link_unavailable', 'error');
  // An error that doesn't say "missing" or "forbidden" gives false and no toast.
  read.mockRejectedValue(new Error('down'));
  expect(await dispatch(openNoteLink(5))).toBe(false);
});

test('loads the suggested chat of a meeting only once, but tries again after a failure', async () => {
  const read = vi.spyOn(service, 'getSuggestedChat').mockRejectedValueOnce(new Error('down'));
  dispatch(meetingUpserted(aNote(5)));
  // The IDs 5 and "5" have the same key, so both calls share the one request that fails.
  await Promise.all([dispatch(loadSuggestedChatAsync(5)), dispatch(loadSuggestedChatAsync('5'))]);
  read.mockResolvedValue(null);
  await dispatch(loadSuggestedChatAsync(5));
  await dispatch(loadSuggestedChatAsync(5));
  await dispatch(loadSuggestedChatAsync('local-1'));
  // One failed read and one successful read. The third call finds the answer in the store, and a
  // local note isn't asked for.
  expect(read).toHaveBeenCalledTimes(2);
  // "No chat" is an answer too: null is stored as ready and isn't loaded again.
  expect(getState().aiNotepad.suggestedChatByMeeting).toEqual({ 5: { status: 'ready', chat: null } });
});
