// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import * as notices from '../../notifications/showWebNotification';
import * as push from '../../realtime/pusher/notepadChannels';
import { actionItemsLoaded, meetingRemoved, meetingSelected, meetingUpserted, outboxSynced } from '../aiNotepadSlice';
import { createBlankNote } from '../capture/typedNotes';
import { isMeetingChannelLive } from '../meetingChannels';
import {
  selectMeetingActionItems,
  selectMeetingArtifacts,
  selectMeetingById,
  selectMyActionItems,
} from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { notesCache } from '../notesCache/notesCache';
import { outbox } from '../outbox/outbox';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { followOtherWindows } from './followOtherWindows';
import { loadAudioUrlAsync } from './loadAudioUrlAsync';
import { subscribeMeetingChannelAsync, unsubscribeMeetingChannelAsync } from './meetingChannel';
import { reloadOpenNote, subscribeAiNotepadInbox } from './notepadInbox';

const { dispatch, getState } = store;
/**
 * Fields that complete the pushed meetings. The time matters: a note is reloaded only if its
 * updated_at differs from the one in the store, so some tests first store an earlier date.
 */
const row = { source: 'upload', notebook_id: null, occurred_at: null, created_at: 'x', updated_at: '2026-01-02' };
const counts = { action_items_open_count: 0, action_items_total_count: 0 };
/**
 * The handlers that the inbox passes to the mocked subscription. Tests call them directly to play
 * push events without a connection.
 */
let inbox: push.NotepadInboxHandlers;
let notice: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  // Also clears the times of earlier notifications. Nearly all tests use meeting 5, so a
  // notification in one test would otherwise suppress the one in the next.
  endSession();
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  notice = vi.spyOn(notices, 'showWebNotification').mockResolvedValue();
  vi.spyOn(service, 'listActionItems').mockResolvedValue([]);
  vi.spyOn(push, 'subscribeAiNotepadInbox').mockImplementation((_user, _business, handlers) => {
    inbox = handlers;
    return null;
  });
  dispatch(subscribeAiNotepadInbox(7));
  // The owner is the string "7" while the signed-in user is the number 7, so the tests also cover
  // the comparison of IDs as strings. The spaces around the title must be gone in the
  // notification. Later upserts give only the fields that they change.
  dispatch(meetingUpserted(aNote(5, { status: 'processing', owner_user_id: '7', title: ' Plan ' })));
});

test('when the notes of a meeting are ready, notifies its owner once, with the number of their action items', async () => {
  // Only the first item counts: the second is done and the third belongs to user 8. That leaves 1,
  // which selects the singular text.
  vi.spyOn(service, 'listActionItems').mockResolvedValue([
    { id: '1', assignee: { user_id: 7 } },
    { id: '2', assignee: { user_id: 7 }, done: true },
    { id: '3', assignee: { user_id: 8 } },
  ]);
  inbox.onMeetingUpserted?.({ id: 5, status: 'completed', ...row, ...counts }, 'updated');
  // Puts the meeting back to "processing", so that the second event is again a step to
  // "completed". Only the minimum gap between notifications can then stop the second one.
  dispatch(meetingUpserted({ id: 5, status: 'processing' }));
  inbox.onMeetingUpserted?.({ id: 5, status: 'completed', ...row, ...counts }, 'updated');
  await vi.waitFor(() => expect(notice).toHaveBeenCalled());
  // Leaves time for a second notification, which would otherwise go unnoticed if it came just
  // after the first.
  await settle();
  expect(notice.mock.calls.map(([title, body]: unknown[]) => [title, body])).toEqual([
    ['Notes ready: Plan', '1 action item for you'],
  ]);
  // The fourth argument is the function that runs on a click.
  const open = notice.mock.calls[0]?.[3] as () => void;
  open();
  expect([getState().navigation.showNotepadPanel, getState().aiNotepad.selectedMeetingId]).toEqual([true, 5]);
});

// Each case changes one condition of the first test and then sends the same event, so that
// condition alone must prevent the notification.
test.each([
  ['somebody else’s meeting', () => dispatch(meetingUpserted({ id: 5, owner_user_id: '8' }))],
  ['a plain note', () => dispatch(meetingUpserted({ id: 5, has_ai_lifecycle: false }))],
  [
    'notes when the user is already looking at the notepad',
    () => {
      // Both lines are needed: an open notepad panel prevents the notification only while the
      // window has the focus.
      KV.isOnFocus = true;
      dispatch(navigationSliceActions.toggleNotepadPanel(true));
    },
  ],
])('shows no notification about finished notes for %s', async (_, arrange) => {
  arrange();
  inbox.onMeetingUpserted?.({ id: 5, status: 'completed', ...row, ...counts }, 'updated');
  await settle();
  expect(notice).not.toHaveBeenCalled();
});

test('lists a new note once when its push event arrives before the response to its request', async () => {
  await signInToNotes();
  // Replaced below by the function that answers the create request, so the test decides when the
  // response arrives.
  let respond = () => {};
  const made = aNote(9, { title: 'New' });
  const create = vi
    .spyOn(service, 'createQuickNote')
    .mockReturnValue(new Promise((resolve) => (respond = () => resolve(made))));
  void dispatch(createBlankNote());
  await vi.waitFor(() => expect(create).toHaveBeenCalled());
  // Local IDs are generated, so they are replaced by a fixed word that can be compared.
  const listed = () => getState().aiNotepad.meetings.allIds.map((id) => (isLocalNoteId(id) ? 'local' : id));
  inbox.onMeetingUpserted?.({ ...made, ...row, ...counts }, 'created');
  // Note 10 has nothing to do with the pending request, but it waits too, because a new note is
  // listed only after the outbox has drained. Until then the list holds just the local entry.
  inbox.onMeetingUpserted?.({ ...aNote(10), ...row, ...counts }, 'created');
  await settle();
  expect(listed()).toEqual(['local']);
  respond();
  // Note 9 takes the place of the local entry and isn't listed a second time by its push event.
  await vi.waitFor(() => expect(listed()).toEqual([10, 9]));
});

test('after a start without a connection, a note shows what the user has last seen in it', async () => {
  await signInToNotes();
  const userId = currentNotesUserId(getState()) ?? '';
  const seen = aNote(5, { notes_html: '<p>before</p>' });
  // The cache starts with the old text, so the last expectation can only be met if the reload also
  // writes to the cache.
  await notesCache.cacheNotes(userId, [seen]);
  vi.spyOn(service, 'getMeeting').mockResolvedValue({ ...seen, notes_html: '<p>theirs</p>' });
  // The earlier date makes the push event below count as a change. The event carries no text, so
  // the open note is requested from the server.
  dispatch(meetingUpserted({ ...seen, updated_at: '2026-01-01' }));
  dispatch(meetingSelected({ meetingId: 5 }));
  inbox.onMeetingUpserted?.({ id: 5, status: 'completed', ...row, ...counts }, 'updated');
  await vi.waitFor(() => expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>theirs</p>'));
  await vi.waitFor(async () => expect((await notesCache.read(userId)).meetings[0]?.notes_html).toBe('<p>theirs</p>'));
});

test('after a start without a connection, a meeting that the AI has finished has its title', async () => {
  await signInToNotes();
  const userId = currentNotesUserId(getState()) ?? '';
  const note = aNote(5, { status: 'processing', title: 'Untitled' });
  await notesCache.cacheNotes(userId, [note]);
  dispatch(meetingUpserted(note));
  // The test doesn't open the note, so its text isn't requested. The title must reach the cache
  // from the event itself, which happens because the status goes from "processing" to "completed".
  inbox.onMeetingUpserted?.({ id: 5, status: 'completed', title: 'Fair', ...row, ...counts }, 'updated');
  await vi.waitFor(async () =>
    expect((await notesCache.read(userId)).meetings).toMatchObject([{ title: 'Fair', status: 'completed' }]),
  );
});

test('a note that is deleted while it is being reloaded does not come back', async () => {
  await signInToNotes();
  const userId = currentNotesUserId(getState()) ?? '';
  const note = aNote(5, { notes_html: '<p>before</p>' });
  let respond = (_note: typeof note) => {};
  // The promise is created here, not when the service is called, so respond already resolves it
  // before the reload starts.
  vi.spyOn(service, 'getMeeting').mockReturnValue(new Promise((resolve) => (respond = resolve)));
  dispatch(meetingUpserted(note));
  const reloading = dispatch(reloadOpenNote(5));
  // The removal comes between the request and its response. The reload must notice that the note
  // is gone from the store, or it would put the note back into both the store and the cache.
  dispatch(meetingRemoved({ meetingId: 5 }));
  respond(note);
  await reloading;
  expect([selectMeetingById(getState(), 5), (await notesCache.read(userId)).meetings]).toEqual([null, []]);
});

test('reloads the open note when a colleague has changed it', async () => {
  const theirs = aNote(5, { notes_html: '<p>theirs</p>', status: 'completed' });
  const read = vi.spyOn(service, 'getMeeting').mockResolvedValue(theirs);
  const written = { status: 'ready', summary: 'Theirs', decisions: [], risks: [], themes: [], error_message: null };
  vi.spyOn(service, 'getArtifacts').mockResolvedValue(written as never);
  const tell = () => inbox.onMeetingUpserted?.({ id: 5, status: 'completed', ...row, ...counts }, 'updated');
  // The note isn't open yet, so this event only updates its entry in the store and requests no
  // text.
  tell();
  expect(read).not.toHaveBeenCalled();
  dispatch(meetingSelected({ meetingId: 5 }));
  // The first event has already stored 2026-01-02. Without this earlier date, the second event
  // would bring a known time and cause no reload.
  dispatch(meetingUpserted({ id: 5, updated_at: '2026-01-01' }));
  tell();
  await vi.waitFor(() => expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>theirs</p>'));
  // The AI-written parts are requested too, because the response has the status "completed".
  await vi.waitFor(() => expect(selectMeetingArtifacts(getState(), 5)?.summary?.content).toBe('Theirs'));
});

test('shows the latest text of a colleague, even if an earlier response arrives last', async () => {
  // One function for each request, in the order of the requests, so the test can answer them in
  // reverse.
  const responses: Array<(text: string) => void> = [];
  vi.spyOn(service, 'getMeeting').mockImplementation(
    () => new Promise((resolve) => responses.push((text) => resolve(aNote(5, { notes_html: text })))),
  );
  dispatch(meetingSelected({ meetingId: 5 }));
  // Two different dates, so that each event differs from the stored time and starts its own
  // request.
  for (const time of ['2026-01-03', '2026-01-04'])
    inbox.onMeetingUpserted?.({ id: 5, ...row, ...counts, updated_at: time }, 'updated');
  responses[1]?.('<p>one two</p>');
  await settle();
  // The answer to the first request comes last. Its number is lower than that of the response
  // already shown, so it must be ignored.
  responses[0]?.('<p>one</p>');
  await settle();
  expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>one two</p>');
});

test('keeps the user’s text visible if a colleague has saved the note at the same moment', async () => {
  // A save that has been sent but is still in the outbox, while the server already returns the
  // colleague's text. Showing that response would make the user's text disappear.
  const saved = { seq: 1, kind: 'note_save', meetingId: 5, payload: { base: '', html: '<p>mine</p>', sent: true } };
  const stored = vi.spyOn(outbox, 'read').mockResolvedValue([saved as never]);
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>theirs</p>' }));
  dispatch(meetingSelected({ meetingId: 5 }));
  dispatch(meetingUpserted({ id: 5, notes_html: '<p>mine</p>' }));
  inbox.onMeetingUpserted?.({ id: 5, ...row, ...counts, updated_at: '2026-01-03' }, 'updated');
  // The text is right from the start, so the expectation below would prove nothing on its own.
  // Waiting for the outbox to be read shows that the reload has got as far as the decision.
  await vi.waitFor(() => expect(stored).toHaveBeenCalled());
  await settle();
  expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>mine</p>');
});

test('shows the text that the user has typed in the window of the note', async () => {
  dispatch(followOtherWindows());
  const unsent = { seq: 1, kind: 'note_save', meetingId: 5, payload: { base: '', html: '<p>typed</p>', sent: false } };
  // The store believes that the text is unsent, while the stored outbox, mocked below, says that
  // it was sent. The note gets its new text only if the store is brought up to date with the
  // outbox before the reload.
  dispatch(outboxSynced({ entries: [unsent as never] }));
  dispatch(meetingUpserted({ id: 5, notes_html: '<p>old</p>' }));
  vi.spyOn(outbox, 'read').mockResolvedValue([{ ...unsent, payload: { ...unsent.payload, sent: true } } as never]);
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>typed</p>' }));
  // Stands for the other window. The name must be the one that the app's own channel uses, or the
  // message reaches nobody. The ID is sent as a string although the store was filled with a
  // number.
  const noteWindow = new BroadcastChannel('dadizi-notepad-notes');
  noteWindow.postMessage({ type: 'note-changed', id: '5', from: 'x' });
  await vi.waitFor(() => expect(selectMeetingById(getState(), 5)?.notes_html).toBe('<p>typed</p>'));
  noteWindow.close();
});

test('when a colleague changes a note, other windows are notified, because the note may be open there', async () => {
  dispatch(followOtherWindows());
  // A separate channel object is needed, because a BroadcastChannel doesn't deliver messages to
  // the object that sent them.
  const noteWindow = new BroadcastChannel('dadizi-notepad-notes');
  const hear = vi.fn();
  noteWindow.onmessage = ({ data }) => hear(data);
  inbox.onMeetingUpserted?.({ id: 5, ...row, ...counts, updated_at: '2026-01-03' }, 'updated');
  await vi.waitFor(() => expect(hear).toHaveBeenCalledWith(expect.objectContaining({ type: 'note-pushed', id: '5' })));
  noteWindow.close();
});

test('a browser tab does not load a note because another tab has received a push event about it', async () => {
  dispatch(followOtherWindows());
  dispatch(meetingUpserted(aNote(6)));
  const load = vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(6));
  const otherTab = new BroadcastChannel('dadizi-notepad-notes');
  otherTab.postMessage({ type: 'note-pushed', id: '5', from: 'x' });
  // The second message marks the end of the wait. Messages arrive in order, so once note 6 is
  // being loaded, the message about note 5 has been handled, and a request for it would be in the
  // list of calls.
  otherTab.postMessage({ type: 'note-changed', id: '6', from: 'x' });
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  expect(load.mock.calls).toEqual([['t', '6']]);
  otherTab.close();
});

test('adds an action item that was assigned to the user to their list, and to the meeting’s list if that has been loaded', () => {
  inbox.onActionItemAssigned?.({ id: 3, title: 'Call', meeting_id: 5 });
  // The meeting's list hasn't been loaded, so the item goes only to the user's own list. Storing
  // it here would make a list with one item look complete.
  expect(selectMeetingActionItems(getState(), 5)).toEqual([]);
  dispatch(actionItemsLoaded({ meetingId: 5, items: [] }));
  // This item names its meeting through the nested object instead of meeting_id, and both forms
  // must lead to the same list. The next item has no ID, fails validation and appears in neither
  // list.
  inbox.onActionItemAssigned?.({ id: 4, title: 'Write', meeting: { id: 5, title: 'Plan' } });
  inbox.onActionItemAssigned?.({ title: 'nameless' });
  expect(selectMyActionItems(getState()).map(({ id }) => id)).toEqual(['3', '4']);
  expect(selectMeetingActionItems(getState(), 5).map(({ id }) => id)).toEqual(['4']);
});

test('updates an open meeting while the server processes it', async () => {
  let events: push.MeetingCallbacks = {};
  vi.spyOn(push, 'subscribeMeeting').mockImplementation((_id, callbacks) => {
    events = callbacks;
    // Anything but null counts as a successful subscription, so the meeting is marked as live.
    return {} as never;
  });
  const artifacts = {
    status: 'ready',
    summary: 'S',
    decisions: [],
    risks: [],
    themes: [],
    error_message: null,
  } as const;
  vi.spyOn(service, 'getArtifacts').mockResolvedValue({ ...artifacts, decisions: [], risks: [], themes: [] });
  await dispatch(subscribeMeetingChannelAsync(5));
  expect(isMeetingChannelLive('5')).toBe(true);
  events.onProgress?.({ percent: 40 });
  events.onStatusChange?.({ status: 'processing', processingStage: 'summary' });
  expect(getState().aiNotepad.processingProgressByMeeting[5]).toBe(40);
  expect(selectMeetingById(getState(), 5)?.processing_stage).toBe('summary');
  // "pending" still triggers a reload, which brings the summary "S", but no notification. The
  // garbled payload after it must be dropped without disturbing that.
  events.onArtifactsReady?.({ artifacts: [{ type: 'summary', status: 'ok' }], artifacts_status: 'pending' });
  events.onArtifactsReady?.({ artifacts: 'garbled' });
  await vi.waitFor(() => expect(selectMeetingArtifacts(getState(), 5)?.summary?.content).toBe('S'));
  expect(notice).not.toHaveBeenCalled();
  await dispatch(unsubscribeMeetingChannelAsync(5));
  // Leaving the channel removes both the live mark and the progress of 40 that was stored above.
  expect([isMeetingChannelLive(5), getState().aiNotepad.processingProgressByMeeting[5]]).toEqual([false, null]);
});

// 410 means that the recording is gone for good, so it is stored as purged. 500 may pass, so it is
// stored as a failure.
test.each([
  [410, { isPurged: true, failed: false }],
  [500, { isPurged: false, failed: true }],
])('when loading a recording fails with the status %i, the app stores %o', async (status, audio) => {
  vi.spyOn(service, 'getAudioUrl').mockRejectedValue(new AiNotepadApiError('gone', '', { status }));
  await dispatch(loadAudioUrlAsync(5));
  expect(getState().aiNotepad.audioByMeeting[5]).toMatchObject(audio);
});

// The values are the owner, the note that is open, whether the user is leaving note 5, and the
// expected messages. Note 5 is the one that disappears in each case, and the last three cases each
// change one value of the first.
test.each([
  ['a colleague’s note that is open', '8', 5, false, ['Plan: You no longer have access to this note.']],
  ['a note that the user is leaving', '8', 5, true, []],
  ['the user’s own note', '7', 5, false, []],
  ['a note that isn’t open', '8', 6, false, []],
])(
  'when a note disappears, tells the user only if they did not expect it: %s',
  async (_, owner, opened, isLeaving, told) => {
    const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    for (const id of [5, 6]) dispatch(meetingUpserted(aNote(id, { owner_user_id: owner, title: 'Plan' })));
    dispatch(meetingSelected({ meetingId: opened, outsideList: true }));
    // The key "note 5" marks the removal as the user's own for as long as the callback runs. Any
    // other key leaves it unexpected.
    await runOwnRemoval(isLeaving ? 'note 5' : 'nothing', async () => inbox.onMeetingDeleted?.(5));
    expect(showToast.mock.calls.map(([words]) => words)).toEqual(told);
    // The note goes away in all four cases; they differ only in whether the user is told.
    expect(selectMeetingById(getState(), 5)).toBeNull();
  },
);
