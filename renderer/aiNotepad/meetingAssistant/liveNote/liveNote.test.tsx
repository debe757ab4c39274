// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { CaptureState } from '../../../../common/zozuri/zozuriRecords';
import { authSliceActions } from '../../../auth/authSlice';
import { platform } from '../../../foundation/platform/platform';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { recordingNoteCreated, recordingStateMirrored } from '../../aiNotepadSlice';
import { initialRecording, initialZozuri, type RecordingState } from '../../state/captureState';
import { RecordingNoteStateBar } from './RecordingNoteStateBar';
import { recordingNoteValues } from './recordingNoteValues';

/**
 * A fixed instant makes the lengths and countdowns below exact. The tests that render the
 * component use the real clock instead.
 */
const now = Date.parse('2026-03-02T10:00:00Z');
const { model } = initialZozuri();

/**
 * Starts from a recording that has been running for 65 seconds. Both overrides are spread last, so
 * they replace the defaults: `recording` changes fields of the recording's state, and `more`
 * changes the other arguments, such as the model.
 */
const valuesOf = (recording: Partial<RecordingState>, more: Partial<Parameters<typeof recordingNoteValues>[0]> = {}) =>
  recordingNoteValues({
    recording: { ...initialRecording(), noteId: 'n', phase: 'recording', startedAt: now - 65_000, ...recording },
    model,
    noteTitle: null,
    now,
    ...more,
  });

// Each row gives the overrides and then the expected issue keys, followed by the silence warnings.
// In the first row both sources are silent as well, but each is already reported as a problem, so
// no silence warning may be added.
test.each<[string, Partial<RecordingState>, string[]]>([
  [
    'each problem once',
    { problems: ['mic-blocked', 'screen-refused'], silent: { mic: true, system: true } },
    ['mic-blocked', 'screen-refused'],
  ],
  [
    'only the blocked permission, not the failure that it has caused',
    { problems: ['screen-blocked', 'screen-refused'] },
    ['screen-blocked'],
  ],
  [
    'that the transcription model and the transcriber are missing',
    { problems: ['model-missing', 'engine-missing'] },
    ['model-missing', 'engine-missing'],
  ],
  ['that the transcriber has crashed', { problems: ['engine-failed'] }, ['engine-failed']],
  [
    'that the microphone and the other people are silent',
    { silent: { mic: true, system: true } },
    ['Your mic is muted', "We can't hear the others"],
  ],
  [
    'no problems once the recording has stopped',
    { phase: 'stopping', problems: ['mic-blocked'], silent: { mic: true, system: true } },
    [],
  ],
])('the page of a recording shows %s', (_, recording, told) => {
  // Issues are compared by key and silence warnings by their text, because the warnings are plain
  // strings. Joining the two lists also proves that neither contains anything extra.
  const { issues, silentWarnings } = valuesOf(recording);
  expect([...issues.map(({ key }) => key), ...silentWarnings]).toEqual(told);
});

test('while the transcription model is being downloaded, shows the progress instead of a warning', () => {
  const { issues } = valuesOf(
    { problems: ['model-missing'] },
    { model: { ...model, state: 'downloading', percent: 40 } },
  );
  // `toMatchObject` also checks the length of an array, so this fails if a separate
  // 'model-missing' warning is left beside the progress.
  expect(issues).toMatchObject([{ key: 'model-downloading', progress: 40, action: null }]);
});

test('a recording that could not be saved shows its own length, not the time since its start', () => {
  // The start lies 9e7 ms, or 25 hours, in the past, so a length counted from it would be far off.
  // The stored 700 seconds are 11 minutes and 40 seconds.
  const { elapsed, status, saveFailed } = valuesOf({
    phase: 'failed',
    startedAt: now - 9e7,
    pending: { durationSec: 700 },
  });
  expect([elapsed, status, saveFailed]).toEqual(['11:40', 'attention', expect.stringContaining("isn't saved")]);
});

// The deadline passed five seconds ago, so the remaining time is -5000 ms. It has to be shown as
// zero, not as a negative time.
test('the countdown to the end of a recording stops at 0:00', () => {
  const question = { reason: 'silence', app: null } as const;
  expect(valuesOf({ question: { ...question, deadline: now - 5000 } }).question).toEqual({
    detail: 'Nobody has spoken for 15 minutes.',
    countdown: 'Stopping in 0:00',
  });
});

// The tests share one store. Without the reset, a recording from one test would still be running
// in the next, and the shortcut test needs to begin without any.
beforeEach(() => {
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

/**
 * Sends a key press from the body, from where it passes the listener on the window. `held` adds
 * modifiers and can also replace the Enter key. `act` lets React render the result before the next
 * expectation.
 */
const press = (held: KeyboardEventInit) => {
  const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...held });
  return act(async () => document.body.dispatchEvent(event));
};

test('keyboard shortcuts pause and stop a recording, and do nothing when there is no recording', async () => {
  const finish = vi.spyOn(platform.zozuri, 'finishCapture').mockReturnValue();
  const pause = vi.spyOn(platform.zozuri, 'pauseCapture').mockReturnValue();
  await pageForTest()(<RecordingNoteStateBar />);
  await press({ ctrlKey: true });
  expect(finish).not.toHaveBeenCalled();

  // The component is already mounted when the recording begins, so this also checks that the key
  // listener notices the change without being registered again.
  await act(async () => {
    store.dispatch(recordingNoteCreated({ noteId: 'n', startedAt: Date.now(), title: 'Weekly' }));
  });
  await press({ key: 'P', ctrlKey: true, shiftKey: true });
  expect(pause).toHaveBeenCalledOnce();
  expect(document.body.textContent).toContain('Paused');
  // An additional Alt makes this a different combination, which must not end the recording.
  await press({ ctrlKey: true, altKey: true });
  expect(finish).not.toHaveBeenCalled();
  await press({ ctrlKey: true });
  await vi.waitFor(() => expect(finish).toHaveBeenCalledOnce());
  // The mocked host never reports an end, yet a second press must not send another request to
  // finish.
  await press({ ctrlKey: true });
  expect(finish).toHaveBeenCalledOnce();
  expect(document.body.textContent).not.toContain('Stop and write notes');
});

/**
 * The state that the host reports while it asks whether to stop, with a minute left to answer. It
 * is a function so that the times are taken when a test needs them.
 */
const endingCall = (): CaptureState => ({
  recording: true,
  paused: false,
  finishing: false,
  startedAt: Date.now(),
  pausedAt: null,
  pausedMs: 0,
  question: { reason: 'call-ended', deadline: Date.now() + 60_000, app: 'zoom' },
  secondCall: null,
  silent: { mic: false, system: false },
  problems: [],
});

test('clicking "Keep recording" informs the host and closes the dialog about stopping', async () => {
  const answer = vi.spyOn(platform.zozuri, 'answerCaptureQuestion').mockReturnValue();
  store.dispatch(recordingNoteCreated({ noteId: 'n', startedAt: Date.now(), title: 'Weekly' }));
  store.dispatch(recordingStateMirrored(endingCall()));
  await pageForTest()(<RecordingNoteStateBar />);
  expect(document.querySelector('[role="alertdialog"]')?.textContent).toContain('Zoom closed.');
  const keep = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Keep recording');
  // The mocked `answerCaptureQuestion` does nothing, so the dialog has to close without a new
  // state from the host. If the button isn't found, the click is skipped and the next expectation
  // fails.
  await act(async () => keep?.click());
  expect(answer).toHaveBeenCalledExactlyOnceWith(false);
  expect(document.querySelector('[role="alertdialog"]')).toBe(null);
});

test('clicks on the buttons of a running recording leave the keyboard focus in the note', async () => {
  await pageForTest()(<RecordingNoteStateBar />);
  await act(async () => {
    store.dispatch(recordingNoteCreated({ noteId: 'n', startedAt: Date.now(), title: 'Weekly' }));
    const secondCall = { app: 'teams' };
    // The question, the second call and the problem are all set at once, so that the buttons
    // belonging to them are on the page too.
    store.dispatch(recordingStateMirrored({ ...endingCall(), secondCall, problems: ['mic-blocked'] }));
  });
  const buttons = [...document.querySelectorAll('[data-testid="notepad-recording"] button')].filter(
    (button) => !button.closest('.ql-toolbar, [role="toolbar"]'),
  );
  // `dispatchEvent` returns false when a listener has called `preventDefault`. A browser moves the
  // focus as the default action of mousedown, so a result of true means that the button would take
  // the focus from the note.
  const movesFocus = (button: Element) =>
    button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect(buttons.filter(movesFocus).map(({ textContent }) => textContent)).toEqual([]);
});
