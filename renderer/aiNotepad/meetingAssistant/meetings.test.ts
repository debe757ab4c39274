// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as writing from '../../foundation/inputGuard/writing';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import * as toasts from '../../foundation/utils/showToast';
import { transactions } from '../../server/transactions';
import {
  configLoaded,
  featureEnabledSet,
  meetingSelected,
  noteDraftChanged,
  preferencesLoaded,
} from '../aiNotepadSlice';
import { bootstrapAiNotepadAsync } from '../bootstrapAiNotepadAsync';
import { deleteMeetingAsync } from '../list/deleteMeetingAsync';
import { selectMeetingById, selectRecording, selectZozuriPanelOpen } from '../notepadSelectors';
import { notepadReconnectedAsync } from '../outbox/notepadReconnectedAsync';
import { outbox } from '../outbox/outbox';
import { saveNote } from '../saving/saveNote';
import { addTypedChange } from '../saving/startSavingNoteDrafts';
import { selectShowCaptureMeeting, selectZozuriModel } from '../selectors/captureSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import { fakeMeetingHost } from '../testing/fakeMeetingHost';
import { signInToNotes } from '../testing/signInToNotes';
import { retryPendingSubmitAsync } from './handover/submitMeeting';
import { pushAutoCaptureAsync } from './session/pushAutoCaptureAsync';
import { recordMeetingAsync } from './session/recordMeetingAsync';
import { isZozuriArmed, startZozuriAsync, stopZozuriAsync } from './session/startZozuriAsync';

const { dispatch, getState } = store;
const recording = () => selectRecording(getState());
/**
 * The texts of all messages shown so far in the test, oldest first.
 */
const told = () => vi.mocked(toasts.showToast).mock.calls.map(([text]) => text);

interface Filed {
  body: Record<string, unknown>;
  key: string;
}
let host: ReturnType<typeof fakeMeetingHost>;
/** The meetings that the server has stored, keyed by idempotency key. */
let filed: Map<string, Filed>;
/** Outcomes of the next requests, in order. Further requests succeed. */
let fates: Array<'refused' | 'lost on the way' | 'response lost' | 'exists' | Promise<unknown>>;

const meetings = () => [...filed.values()].map(({ body }) => body);

/**
 * Plays the server for POST requests. It stores at most one meeting per idempotency key, and takes
 * one entry from `fates` for each request to decide how the request ends.
 */
function post(
  _path: string,
  body: { source?: string; text?: string },
  _token: unknown,
  _abort: unknown,
  _quiet: unknown,
  headers?: object,
) {
  const key = String((headers as Record<string, string>)?.['Idempotency-Key']);
  const fate = fates.shift();
  const known = filed.get(key);
  // A repeated key must come with the same body. This catches a retry that adds newer text to a
  // request which the server may already have carried out. A refused request was never stored, so
  // its retry may differ.
  if (known) expect(body).toEqual(known.body);
  const respond = () => {
    // The copy through JSON keeps later changes to the object out of the stored meeting and drops
    // undefined fields, as sending it would.
    if (!known) filed.set(key, { body: JSON.parse(JSON.stringify(body)), key });
    // A `Map` keeps the order of insertion, so the first meeting gets the ID '100' and the second
    // '101'. A repeated request gets the ID of the original.
    const id = String(100 + [...filed.keys()].indexOf(key));
    const firstLine = body.text?.split('\n')[0]?.replace('# ', '');
    // A quick note is named after its first line, without the heading mark: '# Office' gives
    // 'Office'. Other meetings get a fixed name, which lets a test tell where a title came from.
    const title = body.source === 'quick_note' ? firstLine : 'Named by the server';
    return { meeting: { id, title, source: 'system_audio', created_at: '2026-01-05T09:00:00Z' } };
  };
  if (fate === 'refused') return Promise.reject({ status: 403, error: { code: 'consent_required', message: 'No' } });
  if (fate === 'lost on the way') return Promise.reject(new Error('offline'));
  if (fate === 'exists') return Promise.resolve({ meeting: { id: '5' }, processing: { reason: 'already_exists' } });
  // The meeting is stored before the request fails. The app sees a failure just as with 'lost on
  // the way', but a retry with a new key would create a duplicate.
  if (fate === 'response lost') {
    respond();
    return Promise.reject(new Error('timeout'));
  }
  // Without a fate, the response comes at once. A promise among the fates delays both storing and
  // responding until it is resolved; if it is rejected, nothing is stored and the request fails
  // with its error.
  return Promise.resolve(fate).then(respond);
}

/**
 * Turns on the feature and loads the preferences before starting, so that the start finds them.
 * With `detectsCalls` set to false, the assistant ends up disarmed, but recordings left over from
 * earlier are still saved.
 */
async function startAssistant(detectsCalls = true): Promise<void> {
  dispatch(configLoaded({ capture_enabled: true }));
  dispatch(featureEnabledSet(true));
  dispatch(preferencesLoaded({ meeting_detection_enabled: detectsCalls }));
  await dispatch(startZozuriAsync());
  await quiet();
}

/**
 * Grows by two for each test, which leaves `person + 1` free for a test that needs a second user.
 */
let person = 1;
/**
 * The default is evaluated at each call, so `signIn()` means the user of the current test. Tests
 * that need to look at the notes before the assistant starts call `signInToNotes` and
 * `startAssistant` separately.
 */
async function signIn(who = person, detectsCalls = true): Promise<void> {
  await signInToNotes(who);
  await startAssistant(detectsCalls);
}

/**
 * Waits until all data has been read and written. Counts turns of the event loop instead of milliseconds, so that the
 * tests also pass on a slow machine.
 */
async function quiet(): Promise<void> {
  // `setImmediate` is not among the timers that some tests fake, so this wait also works while
  // `setTimeout` stands still.
  for (let turn = 0; turn < 300; turn++) await new Promise((resolve) => setImmediate(resolve));
}
/**
 * Replaces the whole draft instead of adding to it. It writes to the recording that is current at
 * the time of the call, so after the next `host.begin()` the text goes to the new note.
 */
const type = (draft: string) => dispatch(noteDraftChanged({ meetingId: recording().noteId ?? '', draft }));

/** Records a meeting that the server then doesn't save. Returns the ID of its note. */
async function leaveUnsaved(text: string) {
  host.begin();
  host.hear(text);
  host.end();
  // Replaces any fates that are left and affects only the next request. Requests made after a
  // restart therefore succeed unless a test sets new ones.
  fates = ['lost on the way'];
  host.handOver(text);
  await quiet();
  return recording().noteId;
}

beforeEach(async () => {
  // Has to come before the spies below, because it would remove them again. It also undoes spies
  // and changed clocks of the previous test.
  vi.restoreAllMocks();
  vi.spyOn(toasts, 'showToast').mockImplementation((() => {}) as never);
  vi.spyOn(transactions, 'postRequest').mockImplementation(post as never);
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ meetings: [] });
  filed = new Map();
  fates = [];
  localStorage.clear();
  // Each test gets a new user, so that data stored by earlier tests doesn't matter.
  person += 2;
  // The host has to exist before the sign-in, because `signIn` also starts the assistant.
  host = fakeMeetingHost();
  await signIn();
});

afterEach(() => {
  endSession();
  KV.api = undefined;
});

test('saves a call as a meeting with its transcript, typed notes and duration', async () => {
  host.begin();
  // The ID is kept here because `recording()` no longer has it once the meeting is saved.
  const { noteId } = recording();
  host.hear('Good morning');
  type('<p>Ask about the budget</p>');
  host.end();
  // The end of a recording alone saves nothing. The phase stays 'stopping' until the host hands
  // over the transcript.
  expect(recording().phase).toBe('stopping');
  host.handOver('Them: Good morning', { templateId: '12' });
  await quiet();
  // The host gives the template as the string '12', and the request must contain the number 12.
  // The typed HTML arrives as plain text.
  expect(meetings()).toEqual([
    expect.objectContaining({
      source: 'system_audio',
      text: 'Them: Good morning',
      note: 'Ask about the budget',
      duration_sec: 60,
      template_id: 12,
      segments: [{ start_ms: 0, end_ms: 900, speaker: 'them', text: 'Them: Good morning' }],
    }),
  ]);
  // The local note must be gone from both the recording and the list. The server's meeting takes
  // its place and is selected.
  expect([recording().noteId, selectMeetingById(getState(), noteId)]).toEqual([null, null]);
  expect(getState().aiNotepad).toMatchObject({ selectedMeetingId: '100' });
  expect(told()).toEqual(['ai_notepad_capture_saved']);
  expect(host.saidOf('endCaptureSession')).toHaveLength(1);
});

test('a meeting that did not reach the server is saved when the connection is back', async () => {
  host.begin();
  host.end();
  fates = ['lost on the way'];
  host.handOver('said');
  await quiet();
  expect(selectZozuriPanelOpen(getState())).toBe(false);
  // The only fate was used up by the first attempt, so this one succeeds.
  await dispatch(notepadReconnectedAsync());
  expect([recording().noteId, meetings().length]).toEqual([null, 1]);
});

test('a meeting recorded after the app has started offline is saved when the server responds', async () => {
  host.begin();
  host.end();
  fates = ['lost on the way'];
  host.handOver('said');
  await quiet();
  localStorage.setItem('useAiNotepad', 'true');
  // No reconnection or retry is dispatched in this test. Starting up with an answer from the
  // server has to be enough to send the meeting.
  vi.spyOn(aiNotepadService, 'getConfig').mockResolvedValue({ enabled: true, settings: {}, transcription: null });
  await dispatch(bootstrapAiNotepadAsync());
  await quiet();
  expect([recording().noteId, meetings().length]).toEqual([null, 1]);
});

// Leaves two recordings behind in different states. The first was handed over but could not be
// sent, and the second ended without a transcript from the host.
test('after a restart, unsaved meetings are in the list, also without a connection, and do not open by themselves', async () => {
  await dispatch(recordMeetingAsync('new-menu', { notebookId: 3 }));
  host.hear('Good morning');
  type('<p>Ask about the budget</p>');
  host.end();
  fates = ['lost on the way'];
  host.handOver('said');
  await quiet();
  const failed = recording().noteId;
  host.begin();
  type('<p>Talk about the van</p>');
  const interrupted = recording().noteId;
  host.end();
  await quiet();
  // Signs in without starting the assistant, so the rows below can come only from what was stored
  // on the device. The interrupted meeting is still shown as being saved and can't be deleted.
  await signInToNotes(person);
  const row = (id: typeof failed) => selectMeetingById(getState(), id);
  expect([row(failed), row(interrupted)]).toMatchObject([
    { status: 'failed', notes_html: '<p>Ask about the budget</p>', notebook_id: 3 },
    { status: 'saving', notes_html: '<p>Talk about the van</p>', can_delete: false },
  ]);
  await startAssistant();
  expect(told()).toContain(translator.__('ai_notepad_recording_save_failed'));
  // The failed meeting becomes the current recording again, but it must not be selected, because
  // the user hasn't asked for it.
  expect([recording().noteId, getState().aiNotepad.selectedMeetingId]).toEqual([failed, null]);
  expect(recording().segments).toMatchObject([{ text: 'Good morning' }]);
});

test('after a restart, "Open" in the message about an unsaved meeting puts the cursor into its text', async () => {
  const noteId = await leaveUnsaved('Good morning');
  await signInToNotes(person);
  await startAssistant();
  // The third argument of `showToast` holds the options of the message, including its button. If
  // there is no button, the click does nothing and the expectation after it fails.
  const { action } = vi.mocked(toasts.showToast).mock.lastCall?.[2] ?? {};
  action?.onClick();
  expect(getState().aiNotepad).toMatchObject({ selectedMeetingId: noteId, noteEditorFocusFor: noteId });
});

test('the warning about an unsaved meeting stays open when another meeting is saved after the restart', async () => {
  const hide = vi.spyOn(toasts, 'hideToast').mockImplementation(() => {});
  await leaveUnsaved('first');
  await leaveUnsaved('second');
  await signInToNotes(person);
  // Messages that were hidden before the restart don't count. From here on `showToast` returns a
  // known ID, so a call of `hideToast` with this ID would mean that the warning was closed.
  hide.mockClear();
  vi.mocked(toasts.showToast).mockReturnValue('the warning');
  await startAssistant();
  expect(recording()).toMatchObject({ phase: 'failed' });
  expect(hide.mock.calls).not.toContainEqual(['the warning']);
});

test('"Open" in the warning opens the unsaved meeting, even if another recording has begun', async () => {
  const noteId = await leaveUnsaved('first');
  await signInToNotes(person);
  await startAssistant();
  const { action } = vi.mocked(toasts.showToast).mock.lastCall?.[2] ?? {};
  // The button was taken from the message before this recording began. It has to open the meeting
  // that the message was about, not whichever recording is current at the click.
  host.begin();
  action?.onClick();
  expect(getState().aiNotepad.selectedMeetingId).toBe(noteId);
});

test('the warning about an unsaved meeting closes when the user deletes the meeting', async () => {
  const hide = vi.spyOn(toasts, 'hideToast').mockImplementation(() => {});
  const noteId = await leaveUnsaved('first');
  await signInToNotes(person);
  // The app has to keep the ID that `showToast` returns, because deleting the meeting must hide
  // exactly this message.
  vi.mocked(toasts.showToast).mockReturnValue('the warning');
  await startAssistant();
  await dispatch(deleteMeetingAsync(noteId as string));
  expect(hide.mock.calls).toContainEqual(['the warning']);
});

test('an unsaved meeting keeps its length and time after several restarts', async () => {
  const id = await leaveUnsaved('said');
  const now = Date.now();
  // Moves the clock forward by an hour, so a length or time that is calculated anew during the
  // restart would differ from the stored one.
  vi.spyOn(Date, 'now').mockImplementation(() => now + 3_600_000);
  await signInToNotes(person);
  const before = selectMeetingById(getState(), id);
  await startAssistant();
  // The first restart may have written the meeting again. Reading it a second time shows that
  // nothing was changed by that.
  await signInToNotes(person);
  expect(selectMeetingById(getState(), id)).toEqual(before);
});

test('a second meeting can begin while the first is being saved, and each keeps its own text', async () => {
  host.begin();
  type('<p>first notes</p>');
  host.end();
  host.begin();
  const second = recording().noteId;
  // The host reports the end of a recording twice. The second report must not end the next recording.
  host.tell('onCaptureStop');
  // The second recording is current now, so this text belongs to it, while the transcript that
  // follows belongs to the first.
  type('<p>second notes</p>');
  host.handOver('first');
  await quiet();
  expect(recording()).toMatchObject({ noteId: second, phase: 'recording' });
  // The first meeting is saved by now, but the host is still recording the second. Telling it to
  // end the session at this point would affect the wrong recording.
  expect(host.saidOf('endCaptureSession')).toEqual([]);
  host.end();
  host.handOver('second');
  await quiet();
  expect(meetings().map(({ text, note }) => [text, note])).toEqual([
    ['first', 'first notes'],
    ['second', 'second notes'],
  ]);
});

test.each(['lost on the way', 'response lost', 'refused'] as const)(
  'when saving a meeting ends with "%s", the meeting stays on this device, and several retries save it only once',
  async (fate) => {
    host.begin();
    type('<p>a</p>');
    host.end();
    fates = [fate];
    host.handOver('said');
    await quiet();
    expect(recording()).toMatchObject({ phase: 'failed', pending: { transcript: 'said' } });
    // Only a refusal for lack of consent has a message of its own. The two connection failures
    // can't be told apart and share one.
    expect(told()).toEqual([
      fate === 'refused' ? 'ai_notepad_capture_consent_required' : 'ai_notepad_capture_note_save_failed',
    ]);
    // Typed after the failed attempt, so it is not part of the first request. Where it ends up
    // depends on the kind of failure.
    type('<p>a</p><p>later</p>');
    // Both retries start before either has finished, as with a double click. Together they must
    // create one meeting.
    await Promise.all([dispatch(retryPendingSubmitAsync()), dispatch(retryPendingSubmitAsync())]);
    await quiet();
    expect(meetings()).toHaveLength(1);
    const later = (await outbox.read(`${person}@acme`)).map(({ payload }) => (payload as { html: string }).html);
    // A rejected request is retried with the latest text. After any other failure, the server may have created the
    // meeting, so the request is repeated unchanged and the latest text is sent separately.
    if (fate === 'refused') expect([meetings()[0]?.note, later]).toEqual(['a\nlater', []]);
    else expect([meetings()[0]?.note, later]).toEqual(['a', ['<p>a</p><p>later</p>']]);
  },
);

test('a saved recording whose formatted text is still being sent does not return as unsaved', async () => {
  // This request never gets an answer, which keeps the formatted text from being sent completely
  // while the assistant starts again below.
  vi.spyOn(aiNotepadService, 'getMeeting').mockReturnValue(new Promise(() => {}));
  host.begin();
  type('<p><strong>a</strong></p>');
  host.end();
  host.handOver('said');
  await quiet();
  await dispatch(startZozuriAsync());
  await quiet();
  // The server's meeting must be the only entry in the list. A second one would mean that the
  // local copy was taken for an unsaved recording.
  expect([recording().noteId, getState().aiNotepad.meetings.allIds]).toEqual([null, ['100']]);
});

test('a meeting that was interrupted by a sign-out is saved when the same user signs in again, but not for another user', async () => {
  host.begin();
  host.hear('We need a new office');
  // Without a transcript from the host, the text is built from the received lines. Lines from
  // 'mic' are marked 'Me' and the others 'Them'.
  host.hear('and a plan', 'mic', false);
  type('<p>secret</p>');
  endSession();
  await quiet();
  // Signing out disarms the assistant, stops the host once and removes the listener for the
  // transcript, so nothing more can be added for the wrong user.
  expect([isZozuriArmed(), host.saidOf('stop').length, host.isHeard('onTranscript')]).toEqual([false, 1, 0]);

  await signIn(person + 1);
  expect([recording().noteId, meetings()]).toEqual([null, []]);
  await signIn();
  await quiet();
  expect(meetings()).toEqual([
    expect.objectContaining({ text: 'Them: We need a new office\nMe: and a plan', note: 'secret' }),
  ]);
  // Another sign-in must not find the meeting again, because its local copy was removed after
  // saving.
  await signIn();
  expect(meetings()).toHaveLength(1);
});

test('a meeting that was interrupted by a sign-out is saved even if the user has turned off the detection of calls since', async () => {
  host.begin();
  host.hear('said');
  endSession();
  await quiet();
  await signIn(person, false);
  // Restoring is independent of detection: the assistant stays off, but the meeting is sent.
  expect([isZozuriArmed(), meetings()]).toEqual([false, [expect.objectContaining({ text: 'Them: said' })]]);
});

test('the transcript includes the last words even if the user signs out right after the meeting', async () => {
  host.begin();
  host.hear('We need a new office');
  host.end();
  // Lines that are transcribed after the end of a recording have no timestamp.
  host.tell('onTranscript', { source: 'mic', text: 'See you tomorrow', isFinal: true });
  endSession();
  await quiet();
  await signIn();
  const segments = meetings()[0]?.segments as Array<{ start_ms: number; text: string }>;
  // The late line has no time of its own. It must get one after the earlier line, here 5000 after
  // 3000, so that the order of the conversation is kept.
  expect(segments.map(({ start_ms: start, text }) => [start, text])).toEqual([
    [3000, 'We need a new office'],
    [5000, 'See you tomorrow'],
  ]);
});

test('if the app closes before everything is transcribed, the transcript shows how much is missing', async () => {
  // The recording is 65 seconds long and the expected gap is 60 seconds, so the one received line
  // accounts for the first 5.
  host.begin(Date.now() - 65_000);
  host.hear('We need a new office');
  host.end();
  endSession();
  await quiet();
  await signIn();
  expect(meetings()).toEqual([
    expect.objectContaining({ text: 'Them: We need a new office\n[transcript gap: 60s, engine]', duration_sec: 65 }),
  ]);
  // Nothing was said or typed in this second recording, so there is no gap to report and no
  // meeting to save, only a message.
  host.begin();
  host.end();
  endSession();
  await quiet();
  await signIn();
  expect(told()).toEqual(['Note saved. Not transcribed (1 min)', 'ai_notepad_nothing_transcribed_nothing_saved']);
});

test('when the app crashes during a meeting, the transcript shows a gap', async () => {
  // The clock is faked along with the timers, so that the recording seems to last as long as they
  // advance.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  host.begin();
  host.hear('We need a new office');
  await vi.advanceTimersByTimeAsync(65_000);
  // The clock falls back to the real time here. The gap of 55 seconds can therefore come only from
  // what was stored while the recording ran, not from the time of the next sign-in.
  vi.useRealTimers();
  endSession();
  await quiet();
  await signIn();
  expect(meetings()).toEqual([
    expect.objectContaining({ text: 'Them: We need a new office\n[transcript gap: 55s, engine]' }),
  ]);
});

test('if the host delivers no transcript, saves the lines received so far, but waits while the host is still transcribing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { getCaptureState } = host.handlers as { getCaptureState: () => object };
  // Makes the host report that it is still transcribing. The original handler is kept so that it
  // can be put back later.
  host.handlers.getCaptureState = () => ({ ...getCaptureState(), isWritingDown: true });
  host.begin();
  host.hear('We need a new office');
  host.end();
  // Advances one minute at a time and lets the work of each minute finish, because a wait that is
  // repeated sets its next timer only after that work.
  for (let minute = 0; minute < 3; minute++) {
    await vi.advanceTimersByTimeAsync(60_000);
    await quiet();
  }
  expect(meetings()).toEqual([]);
  // While a meeting is being saved, it doesn't count as running, so the next one can be offered.
  expect(selectZozuriPanelOpen(getState())).toBe(false);
  // The host no longer claims to be transcribing, but it still hands over nothing. After another
  // minute, the line received so far has to be saved.
  host.handlers.getCaptureState = getCaptureState;
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(meetings().map(({ text }) => text)).toEqual(['Them: We need a new office']));
});

test('after the page is reloaded, the recording continues with its typed notes and transcript', async () => {
  host.begin(1000);
  host.hear('one');
  type('<p>typed</p>');
  const { noteId } = recording();
  const { stop } = host.handlers;
  // With this handler, the host keeps recording through the new sign-in, as it does when only the
  // page is reloaded. The real handler is put back afterwards.
  host.handlers.stop = () => ({ ok: true });
  await signIn();
  host.handlers.stop = stop as () => unknown;
  expect(recording()).toMatchObject({ noteId, phase: 'recording', startedAt: 1000, segments: [{ text: 'one' }] });
  // The host sends this event when only the transcription has failed.
  host.tell('onCaptureStop');
  // The event alone must not end the recording. The host's own state still says that it is
  // running.
  expect(getState().aiNotepad.zozuri.captureActive).toBe(true);
  host.end();
  host.handOver('one two');
  await quiet();
  // The host's transcript replaces the line that was received live, and the notes typed before the
  // reload are still there.
  expect(meetings()).toEqual([expect.objectContaining({ text: 'one two', note: 'typed' })]);
});

test('when the user signs in again, text typed in an interrupted recording is saved as a note, and an unsaved meeting can be saved by a retry', async () => {
  host.begin();
  type('<p>only typed</p>');
  endSession();
  await quiet();
  await signIn();
  // Nothing was said, so the text is saved as a quick note and not as a meeting with an empty
  // transcript.
  expect(meetings()).toEqual([expect.objectContaining({ source: 'quick_note', text: 'only typed' })]);

  host.begin();
  host.end();
  fates = ['response lost'];
  host.handOver('unsaved');
  await quiet();
  await signIn();
  expect(recording()).toMatchObject({ phase: 'failed', pending: { transcript: 'unsaved' } });
  // The server has already stored this meeting, and only its response was lost. The retry must use
  // the same key, or 'unsaved' would appear twice below.
  await dispatch(retryPendingSubmitAsync());
  expect(meetings().map(({ text }) => text)).toEqual(['only typed', 'unsaved']);
});

test('a recording that was interrupted by a sign-out is not mixed into the next meeting', async () => {
  host.begin();
  type('<p>old</p>');
  endSession();
  await quiet();
  // Refuses the attempt to save the old recording during the sign-in, so that it is still waiting
  // while the new one is recorded.
  fates = ['refused'];
  await signIn();
  host.begin();
  type('<p>new</p>');
  host.end();
  host.handOver('said');
  await quiet();
  expect(meetings()).toEqual([expect.objectContaining({ text: 'said', note: 'new' })]);
  await signIn();
  // The old recording was neither lost nor added to the new one. The next sign-in saves it as a
  // meeting of its own.
  expect(meetings().at(-1)).toMatchObject({ text: 'old' });
});

test('a recording that ends while earlier ones are still being restored is saved only once', async () => {
  await dispatch(stopZozuriAsync());
  // There is deliberately no `quiet()` after this start. Earlier recordings are still being read
  // from storage when the new one begins and ends, and the new one must not be restored along with
  // them.
  await dispatch(startZozuriAsync());
  host.begin();
  host.hear('said');
  host.end();
  await quiet();
  host.handOver('Them: said');
  await quiet();
  expect(meetings()).toHaveLength(1);
});

test('a meeting without speech shows a message and keeps the typed notes', async () => {
  host.begin();
  host.end();
  // A transcript of spaces counts as no speech. As nothing was typed either, the note is removed.
  host.handOver('  ');
  await quiet();
  expect([recording().noteId, meetings(), told()]).toEqual([
    null,
    [],
    ['ai_notepad_nothing_transcribed_nothing_saved'],
  ]);
  host.begin();
  type('<p><strong>typed</strong></p>');
  host.end();
  host.handOver('');
  await quiet();
  expect(meetings()).toEqual([expect.objectContaining({ source: 'quick_note', text: 'typed' })]);
  // The message differs from the first one, because this time a note was saved and only the speech
  // is missing.
  expect(told().at(-1)).toBe('ai_notepad_nothing_transcribed_check_mic');
  // The server creates the note from plain text. The formatting is sent after that, as a change to the note.
  expect(await outbox.read(`${person}@acme`)).toMatchObject([{ payload: { html: '<p><strong>typed</strong></p>' } }]);
});

test.each(['Them: Good morning', ''])(
  'an image without words in the note of a recording is kept when the transcript is "%s"',
  async (transcript) => {
    // The image leaves no words in the plain text that is sent first. A check for empty text alone
    // would discard the note, so the formatted content must still be waiting in the outbox.
    const html = '<p><img src="https://a/plan.png"></p>';
    host.begin();
    type(html);
    host.end();
    host.handOver(transcript);
    await quiet();
    expect(await outbox.read(`${person}@acme`)).toMatchObject([{ payload: { html } }]);
  },
);

/** Holds back the next response. Returns a function that releases it. */
function holdResponse(): () => void {
  // The executor of a promise runs at once, so `release` is already the function that resolves it
  // when it is returned. The meeting isn't stored either until the release.
  let release = () => {};
  fates = [
    new Promise<void>((resolve) => {
      release = resolve;
    }),
  ];
  return release;
}
/**
 * Pairs of meeting ID and HTML that wait to be sent. The ID shows whether a change was moved from
 * the local note to the server's meeting.
 */
const sentLater = async () =>
  (await outbox.read(`${person}@acme`)).map(({ meetingId, payload }) => [
    meetingId,
    (payload as { html: string }).html,
  ]);

// Without speech, the note is named after its own heading, including what was typed while saving.
// With a transcript, the server's name is kept.
test.each([
  ['', 'Office plan'],
  ['said', 'Named by the server'],
])(
  'the user can keep typing while a recording with the transcript "%s" is being saved, and the note gets the title "%s"',
  async (transcript, title) => {
    host.begin();
    type('<h1>Office</h1><p><strong>typed</strong></p>');
    host.end();
    const release = holdResponse();
    host.handOver(transcript);
    await quiet();
    // The request with the shorter text is already on its way, so this change can't be part of it
    // and has to follow separately under the new ID.
    const html = '<h1>Office plan</h1><p><strong>typed</strong></p><p>more</p>';
    type(html);
    release();
    await quiet();
    expect(await sentLater()).toEqual([['100', html]]);
    const { meetings: listed, selectedMeetingId, noteEditorByMeeting } = getState().aiNotepad;
    // The local note must have become the server's meeting: one entry, still selected, with the
    // latest draft in the editor.
    expect([listed.allIds, selectedMeetingId, noteEditorByMeeting['100']?.draft]).toEqual([['100'], '100', html]);
    expect(selectMeetingById(getState(), '100')?.title).toBe(title);
  },
);

test('no letter is lost if the user types while a new note gets its ID from the server', async () => {
  let html = '<p>typed</p>';
  host.begin();
  type(html);
  host.end();
  // The first request fails, and nothing in this test asks for a retry. The note still has to end
  // up with the server's ID.
  fates = ['lost on the way'];
  host.handOver('');
  // Types one letter in each turn of the event loop, so that letters also fall between the steps
  // in which the local ID is replaced by '100'. Each change goes to whichever note is selected at
  // that moment.
  for (let turn = 0; turn < 200; turn++) {
    const typed = html.replace('</p>', 'x</p>');
    dispatch(addTypedChange(getState().aiNotepad.selectedMeetingId ?? '', html, typed));
    html = typed;
    await new Promise((resolve) => setImmediate(resolve));
  }
  const { meetings: listed, selectedMeetingId, noteEditorByMeeting } = getState().aiNotepad;
  expect([listed.allIds, selectedMeetingId, noteEditorByMeeting['100']?.draft]).toEqual([['100'], '100', html]);
});

test.each([
  ['text typed before the next meeting begins', '<p>a b</p>'],
  ['text that arrives when the editor closes', '<p>a b c</p>'],
])('%s is saved in the note for which it was typed', async (_what, last) => {
  host.begin();
  const first = recording().noteId ?? '';
  type('<p>a</p>');
  host.end();
  const release = holdResponse();
  host.handOver('first');
  await quiet();
  type('<p>a b</p>');
  host.begin();
  // Imitates an editor that delivers its last text after the next recording has begun. `type`
  // would write to the new recording, so the change names the first note directly.
  if (last !== '<p>a b</p>') dispatch(addTypedChange(first, '<p>a b</p>', last));
  // Saves while the response is still held back, when the first note has no ID from the server
  // yet. The change has to wait and then be sent to '100', once and with the latest text.
  await dispatch(saveNote(first));
  release();
  await quiet();
  expect(await sentLater()).toEqual([['100', last]]);
});

test('text typed while a meeting is being saved is kept if saving fails after another recording has ended', async () => {
  host.begin();
  type('<p>a</p>');
  host.end();
  let fail = () => {};
  // This promise is rejected by hand, so that the failure arrives only after another recording has
  // come and gone.
  fates = [
    new Promise((_resolve, reject) => {
      fail = () => reject(new Error('offline'));
    }),
  ];
  host.handOver('said');
  await quiet();
  type('<p>a b</p>');
  host.begin();
  host.end();
  host.handOver('');
  await quiet();
  fail();
  await quiet();
  await dispatch(retryPendingSubmitAsync());
  // The first request may have reached the server, so it is repeated with '<p>a</p>' as its note.
  // The text typed since must follow as a separate change.
  expect(await sentLater()).toEqual([['100', '<p>a b</p>']]);
});

test('if the calendar event already has a note, the recording gets a separate note', async () => {
  const event = { calendar_event_id: 'e1', title: 'Budget', in_progress: true, starts_in_seconds: -5 };
  vi.mocked(transactions.getRequest).mockResolvedValue({ meetings: [event] });
  // Signs in again so that the app loads the event that was set up just above.
  await signIn();
  host.begin();
  expect(recording()).toMatchObject({ title: 'Budget' });
  host.end();
  // The server answers with the note that already belongs to the event and stores nothing. The app
  // has to send the recording again without the event, or it would be lost in the other note.
  fates = ['exists'];
  host.handOver('said');
  await quiet();
  expect(meetings()).toEqual([expect.objectContaining({ title: 'Budget', text: 'said' })]);
  expect(meetings()[0]).not.toHaveProperty('calendar_event_id');
});

test('turning the meeting assistant off saves the meeting that is being recorded', async () => {
  host.begin();
  host.hear('said');
  // The host is neither told to end nor does it hand over a transcript here. The stop itself has
  // to finish the recording and save the line received so far.
  await dispatch(stopZozuriAsync());
  await quiet();
  expect([isZozuriArmed(), recording().noteId]).toEqual([false, null]);
  expect(meetings()).toEqual([expect.objectContaining({ text: 'Them: said' })]);
});

test('saves what was said right before detection was turned off, even if the user turns it on again at once', async () => {
  let finish = (_response: object) => {};
  host.begin();
  host.hear('said');
  // Holds back the host's reply to `stop`, which contains the last words of the first recording.
  vi.spyOn(host.handlers, 'stop').mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  // Not awaited, because it may need the reply that is held back. The assistant must be disarmed
  // at once, before any reply.
  void dispatch(stopZozuriAsync());
  expect([isZozuriArmed(), recording().phase]).toEqual([false, 'stopping']);
  await dispatch(startZozuriAsync());
  host.begin();
  host.end();
  host.handOver('next');
  await quiet();
  // The reply arrives after the assistant was turned on again and another meeting was saved. It
  // has to be matched to the first recording and must not be dropped or mixed with the second.
  finish({ ok: true, meetings: [{ transcript: 'said, and the last words', notes: '', segments: [] }] });
  await quiet();
  expect(meetings().map(({ text }) => text)).toEqual(['next', 'said, and the last words']);
});

test('the host stops if detection was turned off on another device before the page was reloaded, but not during a recording', async () => {
  host.begin();
  dispatch(preferencesLoaded({ meeting_detection_enabled: false }));
  await dispatch(startZozuriAsync());
  // The preference is off, but stopping the host now would cut off the running recording.
  expect(host.saidOf('stop')).toEqual([]);
  host.hear('said');
  host.end();
  // The recording has ended, but its transcript is still to come. This start disarms the assistant
  // and must not lose the meeting.
  await dispatch(startZozuriAsync());
  await quiet();
  host.handOver('said');
  await quiet();
  expect([isZozuriArmed(), meetings().length]).toEqual([false, 1]);
  endSession();
  // A new host without a recording. Now nothing stands in the way, so the start has to stop it.
  host = fakeMeetingHost();
  await signIn(person, false);
  expect(host.saidOf('stop')).toHaveLength(1);
});

test('shows how far the transcription model is downloaded, even after the meeting assistant was turned off', async () => {
  host.tell('onModelStatus', { state: 'downloading' });
  await dispatch(stopZozuriAsync());
  // The download goes on without the assistant, so its events have to be received after the stop
  // too.
  host.tell('onModelProgress', { percent: 60 });
  expect(selectZozuriModel(getState())).toMatchObject({ state: 'downloading', percent: 60 });
  host.tell('onModelStatus', { state: 'ready' });
  expect(selectZozuriModel(getState()).state).toBe('ready');
  await dispatch(startZozuriAsync());
  // Starting again must not add a second listener to the one that survived the stop.
  expect(host.isHeard('onModelStatus')).toBe(1);
});

test('transcribes in the default language if the user has chosen none, even if the previous user had', async () => {
  for (const default_language of ['de-AT', null]) {
    dispatch(preferencesLoaded({ default_language } as never));
    await dispatch(pushAutoCaptureAsync());
  }
  // Only the language is sent, without the region: 'de-AT' becomes 'de'. A message is needed for
  // null as well, because the host would otherwise keep the language of the previous user.
  // Messages sent during the sign-in are cut off by `slice`.
  expect(host.saidOf('zozuri:setLanguage').slice(-2)).toEqual([['de'], ['']]);
});

test('when a recording begins while the user is typing, its note opens only when the user asks for it', () => {
  vi.spyOn(writing, 'isWriting').mockReturnValue(true);
  host.begin();
  const { noteId, phase } = recording();
  // The recording runs, but selecting its note would take the user away from the text being typed.
  expect([phase, getState().aiNotepad.selectedMeetingId]).toEqual(['recording', null]);
  host.tell('onCaptureFocus');
  expect(getState().aiNotepad.selectedMeetingId).toBe(noteId);
});

test.each([
  ['opens if the user is in another app', false],
  ['is only offered if the user is busy in this window', true],
])('a saved meeting %s', async (_title, isAtWindow) => {
  KV.isOnFocus = isAtWindow;
  host.begin();
  host.end();
  // The user opens another meeting while the recording is being saved, so the test can see whether
  // the saved one takes its place.
  dispatch(meetingSelected({ meetingId: '7' }));
  host.handOver('said');
  await quiet();
  const { action } = vi.mocked(toasts.showToast).mock.lastCall?.[2] ?? {};
  // Away from the window, the saved meeting opens and needs no button. At the window, the
  // selection stays at '7' and the message offers a button instead.
  expect([getState().aiNotepad.selectedMeetingId === '7', Boolean(action)]).toEqual([isAtWindow, isAtWindow]);
  action?.onClick();
  expect(getState().aiNotepad.selectedMeetingId).not.toBe('7');
});

test('a call that begins before the recording of the previous one has ended can still be recorded', async () => {
  const signal = (state: string, confidence: number) =>
    host.tell('onCallSignalUpdate', { state, confidence, matchedApp: null });
  signal('inCall', 95);
  host.begin();
  // The first call ends and another begins while the host is still recording. This new call must
  // be remembered, because no further signal arrives after the recording has been saved.
  signal('inactive', 0);
  signal('inCall', 95);
  host.end();
  host.handOver('said');
  await quiet();
  expect(selectShowCaptureMeeting(getState())).toBe(true);
});

test('a program that only uses the microphone is not offered as a call after a recording', async () => {
  host.tell('onCallSignalUpdate', { state: 'possibleCall', confidence: 50, matchedApp: null });
  host.begin();
  // The same weak signal is repeated during the recording. Unlike a recognized call, it must not
  // lead to an offer afterwards.
  host.tell('onCallSignalUpdate', { state: 'possibleCall', confidence: 50, matchedApp: null });
  host.end();
  host.handOver('said');
  await quiet();
  expect(selectShowCaptureMeeting(getState())).toBe(false);
});

test('starting a recording twice creates only one, in the notebook that was chosen first', async () => {
  await dispatch(recordMeetingAsync('new-menu', { notebookId: 3 }));
  // The second request comes before the first recording has been saved. It must neither start
  // another one nor clear the notebook that was chosen.
  await dispatch(recordMeetingAsync('new-menu'));
  expect(host.saidOf('startCapture')).toHaveLength(1);
  host.end();
  // A call that is recorded automatically before the first meeting is saved doesn't belong to this notebook.
  host.begin();
  // The second recording is already running when the first transcript arrives, so the notebook
  // must be tied to the first recording and not to the current one.
  host.handOver('said');
  host.end();
  host.handOver('next');
  await quiet();
  expect(meetings().map(({ text, notebook_id }) => [text, notebook_id])).toEqual([
    ['said', 3],
    ['next', undefined],
  ]);
  // The notebook now has one more note.
  expect(vi.mocked(transactions.getRequest).mock.calls.join()).toContain('/notebooks');
});

test('shows an error if no recording begins within five seconds, but not if a short one has ended by then', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await dispatch(recordMeetingAsync('new-menu'));
  // The recording is over before the five seconds have passed. The check must remember that one
  // had begun, not look for one that is still running.
  host.end();
  vi.advanceTimersByTime(5000);
  expect(told()).toEqual([]);
  // From here on the host ignores requests to start, so no recording begins.
  host.handlers.startCapture = () => null;
  await dispatch(recordMeetingAsync('new-menu', { notebookId: 3 }));
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  expect(told()).toEqual(['ai_notepad_capture_not_started']);
  // The notebook was chosen only for the recording that didn't begin.
  host.begin();
  host.end();
  // Two recordings are waiting for their transcripts, the short one from above and the last one.
  // The transcripts are matched to them in the order of recording.
  for (const text of ['short', 'said']) host.handOver(text);
  await quiet();
  expect(meetings().map(({ text, notebook_id }) => [text, notebook_id])).toEqual([
    ['short', undefined],
    ['said', undefined],
  ]);
});

test('adds only valid lines from the capture bar to the note, and shortens long ones', async () => {
  host.begin();
  // The first three lines are invalid: an ID of 65 characters, a text of spaces, and no line at
  // all. Only the last one may reach the note.
  for (const line of [
    { id: 'x'.repeat(65), text: 'a' },
    { id: 'b', text: '  ' },
    null,
    { id: 'c', text: `a \n${'b'.repeat(1500)}` },
  ])
    host.tell('onCaptureAddLine', line);
  await quiet();
  // The invalid lines get no reply at all, not even a negative one.
  expect(host.saidOf('replyCaptureAddLine')).toEqual([[{ id: 'c', ok: true }]]);
  // The space and the line break become a single space, and the text is cut to 1000 characters:
  // 'a', the space and 998 of the 1500 letters. The '<' of the closing tag proves that no further
  // letter follows.
  expect(getState().aiNotepad.noteEditorByMeeting[String(recording().noteId)]?.draft).toContain(
    `a ${'b'.repeat(998)}<`,
  );
});
