// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { captureContextSet, captureNotebookChosen, recordingPhaseSet, recordingSaveFailed } from '../aiNotepadSlice';
import { deleteMeetingAsync } from '../list/deleteMeetingAsync';
import { fitsScope } from '../list/searchLocalNotes';
import { selectMeetingById, selectNoteEditor, selectNoteHtml, selectRecording } from '../notepadSelectors';
import { selectCanDeleteMeeting } from '../selectors/permissionSelectors';
import { addCaptureBarLine, echoHintFor, stopRecording, togglePauseRecording } from './recordingControls';
import { startRecordingNote } from './recordingNote';
import { findSavedRecording, loadSavedRecordings } from './savedRecordings';

const { dispatch, getState } = store;

// The tests share one store, so each starts by undoing the spies, the session and the state that
// an earlier one left behind.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
});

// The second start finds a phase that is neither idle nor failed, so it returns the running note's
// ID before anything is created.
test('starting a recording twice creates only one note, which is named after the call’s app', () => {
  const id = dispatch(startRecordingNote({ callApp: 'zoom', startedAt: 1000 }));
  expect(selectRecording(getState())).toMatchObject({ title: 'Zoom call', startedAt: 1000 });
  expect(getState().aiNotepad).toMatchObject({ selectedMeetingId: id, noteEditorFocusFor: id });
  expect(dispatch(startRecordingNote())).toBe(id);
  expect(getState().aiNotepad.meetings.allIds).toEqual([id]);
});

test('a meeting is listed in its notebook while it is being recorded', () => {
  // Has to come before the start, because newRecording reads the chosen notebook once and the list
  // entry gets its notebook_id from there.
  dispatch(captureNotebookChosen(7));
  const id = dispatch(startRecordingNote());
  const note = selectMeetingById(getState(), id);
  expect(note && fitsScope(note, { notebookId: 7 })).toBe(true);
});

test('keeps the typed text when the window is reloaded during a recording', async () => {
  dispatch(captureContextSet({ title: 'Budget', calendarEventId: 'e' }));
  const id = dispatch(startRecordingNote({ startedAt: 1000 }));
  // The line break inside the text is collapsed to a space, so the input becomes one bullet, "Ask
  // Ann", and not two.
  expect(await dispatch(addCaptureBarLine('  Ask\nAnn '))).toBe(true);
  const html = '<ol><li data-list="bullet">Ask Ann</li></ol>';
  expect(findSavedRecording(id)).toMatchObject({ noteId: id, title: 'Budget', calendarEventId: 'e', html });

  // Only the store is reset, as a reload would do. The saved recording is still found below
  // without being loaded again.
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
  expect(dispatch(startRecordingNote({ restored: findSavedRecording(id) }))).toBe(id);
  expect(selectRecording(getState())).toMatchObject({ startedAt: 1000, title: 'Budget' });
  // The restored text is opened in the editor and then marked as kept, so it doesn't count as an
  // unsaved change.
  expect([selectNoteHtml(getState(), id), selectNoteEditor(getState(), id)?.dirty]).toEqual([html, false]);
});

test('pauses and resumes the recording, and stops it only once after a double click on Stop', async () => {
  const host = (['pauseCapture', 'resumeCapture', 'finishCapture'] as const).map((name) =>
    vi.spyOn(platform.zozuri, name).mockReturnValue(undefined as never),
  );
  const id = dispatch(startRecordingNote());
  // The first toggle sees "recording" and pauses; the second sees "paused" and resumes. Each host
  // command is therefore expected once.
  dispatch(togglePauseRecording());
  dispatch(togglePauseRecording());
  // Both calls pass the first check, because the phase doesn't change until the note is saved. The
  // first to continue sets "stopping", so the second fails the check after its await and never
  // reaches finishCapture.
  await Promise.all([dispatch(stopRecording()), dispatch(stopRecording())]);
  expect(host.map((command) => command.mock.calls.length)).toEqual([1, 1, 1]);
  expect([selectRecording(getState()).phase, selectMeetingById(getState(), id)?.status]).toEqual([
    'stopping',
    'saving',
  ]);
  // A line that arrives from the capture bar just after the recording was stopped is still added to its note.
  expect(await dispatch(addCaptureBarLine('late'))).toBe(true);
});

test('the user can delete a recording that could not be saved, and it does not return after a restart', async () => {
  const id = dispatch(startRecordingNote());
  const canDelete = () => selectCanDeleteMeeting(getState(), id);
  // The list entry of a running recording is created with can_delete false; the failed save below
  // is what permits deletion.
  expect(canDelete()).toBe(false);
  dispatch(recordingSaveFailed({ pending: {} }));
  expect(canDelete()).toBe(true);
  await dispatch(deleteMeetingAsync(id));
  expect([selectRecording(getState()).noteId, getState().aiNotepad.meetings.allIds]).toEqual([null, []]);
  // Loading again takes the place of the restart: a deletion that left the stored copy behind
  // would bring the recording back here.
  await loadSavedRecordings();
  expect(findSavedRecording(id)).toBeNull();
});

test('the capture bar ignores an empty line, and any line while nothing is being recorded', async () => {
  expect(await dispatch(addCaptureBarLine('x'))).toBe(false);
  const id = dispatch(startRecordingNote());
  // A paused recording still accepts lines, so the false below comes from the blank text, which
  // collapses to an empty string.
  dispatch(recordingPhaseSet('paused'));
  expect([await dispatch(addCaptureBarLine('  ')), selectNoteHtml(getState(), id)]).toEqual([false, '']);
});

test('does not repeat the advice against an echo during the same recording', () => {
  // Only the latest ID is remembered: 1 gives a hint, the repeated 1 doesn't, 2 does, and 1 does
  // again because 2 has replaced it.
  const hints = [1, 1, 2, 1].map((id) => echoHintFor('echo', id) !== null);
  expect([...hints, echoHintFor('noise', 5)]).toEqual([true, false, true, true, null]);
});
