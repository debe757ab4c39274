// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { meetingUpserted } from '../aiNotepadSlice';
import { selectIsNoteUnloaded, selectMeetingArtifacts, selectMeetingById, selectTranscript } from '../notepadSelectors';
import { outbox } from '../outbox/outbox';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { openMeeting } from './openMeeting';
import { readAhead } from './readAhead';

const { dispatch, getState } = store;
const artifacts = { status: 'ready', summary: 'S', decisions: [], risks: [], themes: [], error_message: null } as const;
/**
 * Creates new arrays for each note, because those in `artifacts` are readonly through `as const`
 * and would be shared by all bundles.
 */
const bundleOf = (id: number) => ({
  meeting: aNote(id, { notes_html: '<p>a</p>', status: 'completed' }),
  artifacts: { ...artifacts, decisions: [], risks: [], themes: [] },
  actionItems: [],
  transcript: { ready: true, speakers: [], segments: [{ id: 1, text: 'Hello' }] },
});

beforeEach(() => {
  // Clears what modules keep between tests, such as `waiting` and `reading` in `readAhead`. A load
  // left over there would take up one of the two slots in a later test.
  endSession();
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

test('loads a note with all its parts in one request', async () => {
  const read = vi.spyOn(service, 'getMeetingBundle').mockImplementation(async (_token, id) => bundleOf(Number(id)));
  // The number and the string name the same note, so the second call has to join the first load
  // instead of sending its own request.
  await Promise.all([dispatch(openMeeting('t', 5)), dispatch(openMeeting('t', '5'))]);
  expect(read).toHaveBeenCalledOnce();
  expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>a</p>');
  expect(selectMeetingArtifacts(getState(), 5)?.summary?.content).toBe('S');
  expect(selectTranscript(getState(), 5)?.segments).toMatchObject([{ id: '1', text: 'Hello' }]);
  // Opening a note stores it by ID, but must not add it to `allIds`.
  expect(getState().aiNotepad.meetings.allIds).toEqual([]);
});

test('when the user returns to a note, keeps their text visible if a colleague has saved the note at the same moment', async () => {
  // This text has been sent, but the server answers with "a" while the outbox entry still holds
  // "mine". The entry decides what the user sees.
  const saved = { seq: 1, kind: 'note_save', meetingId: 5, payload: { base: '', html: '<p>mine</p>', sent: true } };
  vi.spyOn(outbox, 'read').mockResolvedValue([saved as never]);
  vi.spyOn(service, 'getMeetingBundle').mockResolvedValue(bundleOf(5));
  dispatch(meetingUpserted(aNote(5, { notes_html: '<p>mine</p>' })));
  await dispatch(openMeeting('t', 5));
  expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>mine</p>');
});

test('if the server cannot return a note with all its parts, loads each part separately from then on', async () => {
  // The answer has the note but no artifacts, action items or transcript, so they have to be
  // loaded one by one.
  const together = vi.spyOn(service, 'getMeetingBundle').mockResolvedValue({ meeting: aNote(5) });
  const parts = [
    vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined),
    vi.spyOn(service, 'listActionItems').mockResolvedValue([]),
    vi.spyOn(service, 'getTranscript').mockResolvedValue({ ready: false, speakers: [], segments: [] }),
  ];
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5));
  await dispatch(openMeeting('t', 5));
  await dispatch(openMeeting('t', 5));
  // The bundle is requested only at the first opening, the three parts at both. The tests below
  // expect bundle requests again, so this choice must not outlast the reset in `beforeEach`.
  expect([together, ...parts].map((spy) => spy.mock.calls.length)).toEqual([1, 2, 2, 2]);
});

test.each([
  ['no longer shared with the user', { status: 403 }, null],
  ['temporarily unavailable', { status: 503 }, 'Plan'],
])('a note that is %s disappears only if the user has lost access to it', async (_, failure, title) => {
  const fail = () => Promise.reject(new AiNotepadApiError('unknown_error', '', failure));
  // All requests fail alike, so the outcome doesn't depend on whether the parts are loaded
  // together or separately.
  for (const part of ['getMeetingBundle', 'getMeeting', 'getArtifacts', 'listActionItems', 'getTranscript'] as const)
    vi.spyOn(service, part).mockImplementation(fail);
  dispatch(meetingUpserted(aNote(5, { title: 'Plan' })));
  await dispatch(openMeeting('t', 5));
  // With 403 the stored note is removed, so the title is null. With 503 the stored copy stays and
  // the title is still "Plan".
  expect(selectMeetingById(getState(), 5)?.title ?? null).toBe(title);
});

test('ignores a note that arrives from the server after the user has signed out', async () => {
  let respond = (_: ReturnType<typeof bundleOf>) => {};
  // A promise runs its callback at once, so `respond` is already the real resolver when
  // `openMeeting` is called.
  vi.spyOn(service, 'getMeetingBundle').mockReturnValue(new Promise((resolve) => (respond = resolve)));
  const opening = dispatch(openMeeting('t', 5));
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  // Another user is signed in when the answer arrives. Checking only that somebody is signed in
  // would let the note through, so a load must be tied to the session in which it began.
  dispatch(authSliceActions.setCredentials({ sessionId: 'u', currentUserId: 8, isLoggedIn: true }));
  respond(bundleOf(5));
  await opening;
  expect(selectMeetingById(getState(), 5)).toBeNull();
});

test('preloads two notes at a time, the latest request first, and skips notes that the AI is still writing', async () => {
  const ends: Array<() => void> = [];
  const read = vi
    .spyOn(service, 'getMeetingBundle')
    .mockImplementation((_token, id) => new Promise((resolve) => ends.push(() => resolve(bundleOf(Number(id))))));
  for (const id of [1, 2, 3, 4, 5, 6, 7, 8]) dispatch(meetingUpserted(aNote(id, { status: 'completed' })));
  dispatch(meetingUpserted(aNote(9, { status: 'processing' })));
  dispatch(readAhead([9]));
  for (const id of [1, 2, 3, 4, 5, 6, 7]) dispatch(readAhead([id]));
  const asked = () => read.mock.calls.map(([, id]) => Number(id));
  // No request has finished yet, so 1 and 2 hold both slots and the later notes wait.
  expect(asked()).toEqual([1, 2]);
  // Each finished request frees a slot. `settle` leaves time for the next request to start, which
  // adds to `ends` again.
  while (ends.length) {
    ends.shift()?.();
    await settle();
  }
  // Notes 3 to 7 each went to the front of the queue. It holds four, so 7 pushed out 3, which is
  // never read.
  expect(asked()).toEqual([1, 2, 7, 6, 5, 4]);
});

test('marks a note as not loaded until all its parts have been loaded', async () => {
  const down = () => Promise.reject(new TypeError('Failed to fetch'));
  const parts = [
    vi.spyOn(service, 'getMeetingBundle').mockImplementation(down),
    vi.spyOn(service, 'getMeeting').mockImplementation(down),
    vi.spyOn(service, 'getArtifacts').mockImplementation(down),
    vi.spyOn(service, 'listActionItems').mockImplementation(down),
    vi.spyOn(service, 'getTranscript').mockImplementation(down),
  ];
  dispatch(meetingUpserted(aNote(5, { status: 'completed', has_ai_lifecycle: true })));
  dispatch(meetingUpserted(aNote(6, { has_ai_lifecycle: false })));
  const isUnread = (id: number) => [selectIsNoteUnloaded(getState(), id), getState().aiNotepad.incompleteNotes[id]];
  for (const id of [5, 6]) {
    await dispatch(openMeeting('t', id));
    // `openMeeting` must resolve even when all requests fail, or the test would stop before this
    // check.
    expect(isUnread(id)).toEqual([true, true]);
  }
  for (const part of parts) part.mockRestore();
  vi.spyOn(service, 'getMeetingBundle').mockImplementation(async (_token, id) => bundleOf(Number(id)));
  for (const id of [5, 6]) {
    await dispatch(openMeeting('t', id));
    // The stored flag has to be false here, since a missing entry would give undefined and fail
    // the comparison.
    expect(isUnread(id)).toEqual([false, false]);
  }
});
