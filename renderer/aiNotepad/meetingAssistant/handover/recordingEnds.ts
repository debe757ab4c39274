import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import type { AppThunk } from '../../../foundation/store/store';
import { hideToast } from '../../../foundation/utils/showToast';
import { navigationSliceActions } from '../../../navigation/navigationSlice';
import { showLossWarning } from '../../../realtime/notices/showLossWarning';
import type { Id } from '../../../server/endpoints/pathParts';
import {
  captureContextSet,
  meetingIdReconciled,
  meetingRemoved,
  meetingRenamed,
  meetingSelected,
  meetingUpserted,
  recordingDraftKept,
  recordingFinished,
  recordingLinesRestored,
  recordingSaveFailed,
} from '../../aiNotepadSlice';
import { showNotesList } from '../../list/showNotesList';
import { loadNotebooksAsync } from '../../notebooks/notebookThunks';
import {
  selectIsRecordingNote,
  selectMeetingById,
  selectNoteEditor,
  selectNoteHtml,
  selectRecording,
} from '../../notepadSelectors';
import { noteHtmlFromText, noteHtmlToPlainText } from '../../noteText/convertNoteText';
import { hasPictures } from '../../noteText/unsupportedParts';
import { rememberServerId, resolveServerMeetingId } from '../../outbox/serverIds';
import { showRecordingNote, startRecordingNote, stopRecordingTicker } from '../../recording/recordingNote';
import {
  deleteSavedRecording,
  findSavedRecording,
  loadTranscriptLines,
  type SavedRecording,
  updateSavedRecording,
} from '../../recording/savedRecordings';
import type { NotepadMeeting } from '../../records/meetingRecords';
import type { PendingMeeting } from '../../records/PendingMeeting';
import { appendToNoteAsync } from '../../saving/appendToNoteAsync';
import { moveDraftToServerId } from '../../saving/startSavingNoteDrafts';

/** The toast from `warnAboutUnsaved`, and the meeting that it is about. */
let unsavedWarning = { noteId: '', toastId: '' };

function closeUnsavedWarning(noteId: string): void {
  if (noteId === unsavedWarning.noteId) hideToast(unsavedWarning.toastId);
}

/** Ends the host's capture session, unless another meeting is being recorded by now. */
const endCapture = (): AppThunk => (_dispatch, getState) => {
  if (!getState().aiNotepad.zozuri.captureActive) platform.zozuri.endCaptureSession();
};

/** Resets the recording state, so that the next recording can begin. */
const leaveNote = (): AppThunk => (dispatch) => {
  stopRecordingTicker();
  dispatch(captureContextSet(null));
  dispatch(recordingFinished());
};

/** Returns the note's current text. The user may still be typing while the meeting is being saved. */
export const currentNoteHtml =
  (noteId: string): AppThunk<string> =>
  (_dispatch, getState) =>
    selectNoteEditor(getState(), noteId)?.draft ?? findSavedRecording(noteId)?.html ?? '';

/** Returns the HTML that the server has created from the plain text of a note. */
const takenHtml = ({ notes_html: given }: NotepadMeeting, text: string): string => given ?? noteHtmlFromText(text);

/**
 * Sends the formatted text, including the user's latest changes. The server has created the note from plain text only.
 */
export const sendFormattedNote =
  (meeting: NotepadMeeting, text: string, html: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const taken = takenHtml(meeting, text);
    if ((noteHtmlToPlainText(html) || hasPictures(html)) && html !== taken)
      await dispatch(appendToNoteAsync(meeting.id, taken, html));
  };

/**
 * Called when the server has saved a recording. The recording's note on this device becomes the note of the saved
 * meeting.
 */
export const convertNoteToMeeting =
  (
    recording: SavedRecording,
    { meeting, text, hasTitle }: { meeting: NotepadMeeting; text: string; hasTitle: boolean },
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { noteId } = recording;
    closeUnsavedWarning(noteId);
    const html = dispatch(currentNoteHtml(noteId));
    dispatch(recordingDraftKept({ meetingId: noteId, sent: takenHtml(meeting, text) }));
    moveDraftToServerId(noteId, meeting.id);
    rememberServerId(noteId, meeting.id);
    if (selectMeetingById(getState(), noteId)) {
      if (!hasTitle) dispatch(meetingRenamed({ meetingId: noteId, title: null }));
      dispatch(meetingIdReconciled({ localId: noteId, serverId: meeting.id, meeting }));
    } else dispatch(meetingUpserted(meeting));
    // Closes the editor only now, because it then saves the last letters. They must be saved under the note's new ID.
    if (selectIsRecordingNote(getState(), noteId)) dispatch(leaveNote());
    if (recording.notebookId !== null) void dispatch(loadNotebooksAsync());
    await dispatch(sendFormattedNote(meeting, text, html));
    deleteSavedRecording(noteId);
    dispatch(endCapture());
  };

/** Removes a recording that is empty, or that the user has deleted. */
export const discardRecordingNote =
  ({ noteId }: SavedRecording): AppThunk =>
  (dispatch, getState) => {
    closeUnsavedWarning(noteId);
    if (selectIsRecordingNote(getState(), noteId)) dispatch(leaveNote());
    if (selectMeetingById(getState(), noteId)) dispatch(meetingRemoved({ meetingId: noteId }));
    deleteSavedRecording(noteId);
    dispatch(endCapture());
  };

const restoreTranscript =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const heard = await loadTranscriptLines(noteId);
    if (selectIsRecordingNote(getState(), noteId)) dispatch(recordingLinesRestored(heard));
  };

/**
 * Called when the server hasn't saved a meeting. Its data stays on this device, and its note offers a retry. If the app
 * already shows another recording, the note only shows the status "failed" in the list.
 */
export const showUnsaved =
  ({ noteId }: SavedRecording, pending: PendingMeeting): AppThunk =>
  (dispatch, getState) => {
    updateSavedRecording(noteId, { pending });
    // Reads the recording again, because the user may have typed in its note since the request was sent.
    const restored = findSavedRecording(noteId);
    if (restored && selectRecording(getState()).noteId === null) {
      dispatch(startRecordingNote({ restored, isQuiet: true }));
      stopRecordingTicker();
      void dispatch(restoreTranscript(noteId));
    }
    const row = selectMeetingById(getState(), noteId);
    if (selectIsRecordingNote(getState(), noteId)) dispatch(recordingSaveFailed({ pending: { ...pending } }));
    else if (row) dispatch(meetingUpserted({ ...row, status: 'failed', can_delete: true }));
    dispatch(endCapture());
  };

/**
 * Tells the user about the unsaved meeting after a restart. Doesn't open it, because on a slow network, they may be
 * writing something else by now.
 */
export const warnAboutUnsaved =
  ({ noteId }: SavedRecording): AppThunk =>
  (dispatch) => {
    const action = { label: 'chat_open', onClick: () => dispatch(showRecordingNote(noteId)) };
    unsavedWarning = { noteId, toastId: showLossWarning(null, 'ai_notepad_recording_save_failed', action) };
  };

/**
 * Called when a new recording begins. If the previous recording isn't saved yet, its note stays in the list with the
 * status "saving" or "failed".
 */
export const moveRecordingToList = (): AppThunk => (dispatch, getState) => {
  const { noteId, phase } = selectRecording(getState());
  if (noteId === null || phase === 'recording' || phase === 'paused') return;
  const html = selectNoteHtml(getState(), noteId) ?? '';
  const row = selectMeetingById(getState(), noteId);
  updateSavedRecording(noteId, { html });
  stopRecordingTicker();
  dispatch(recordingFinished());
  dispatch(captureContextSet(null));
  // The note is read-only until its recording is saved.
  const status = phase === 'failed' ? 'failed' : 'saving';
  if (row) dispatch(meetingUpserted({ ...row, notes_html: html, can_edit: false, status }));
};

export const openSubmittedMeeting =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    dispatch(showNotesList());
    dispatch(meetingSelected({ meetingId: resolveServerMeetingId(meetingId) }));
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    try {
      platform.ipc.send('focus-main-window', 'zozuri:submit-meeting');
    } catch (failure) {
      log.warn('[zozuri/submitMeeting] focus-main-window failed', failure);
    }
  };
