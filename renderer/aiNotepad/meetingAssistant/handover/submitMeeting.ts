import type { SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { atSessionEnd, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { newRecording } from '../../recording/recordingNote';
import {
  findSavedRecording,
  keepRecording,
  loadTranscriptLines,
  type SavedRecording,
  savedRecordings,
  updateSavedRecording,
} from '../../recording/savedRecordings';
import { selectIsRecordingNote, selectRecording } from '../../selectors/captureSelectors';
import { meetingFromTranscript } from './meetingFromTranscript';
import { pendingMeeting } from './meetingRequest';
import { saveRecordingAsMeeting } from './saveRecordingAsMeeting';

/** IDs of the recordings that `submitLastRecordings` is about to save. */
const lastRecordings = new Set<string>();
atSessionEnd(() => lastRecordings.clear());

/**
 * Returns the finished recordings that the host hasn't delivered yet. The oldest comes first, because the host delivers
 * them in this order.
 */
export const undeliveredRecordings = (): AppThunk<string[]> => (_dispatch, getState) => {
  const { captureActive } = getState().aiNotepad.zozuri;
  const { phase } = selectRecording(getState());
  const isRunning = captureActive && (phase === 'recording' || phase === 'paused');
  return savedRecordings()
    .filter(({ noteId, pending, isAbandoned }) => !pending && !isAbandoned && !lastRecordings.has(noteId))
    .filter(({ noteId }) => !(isRunning && selectIsRecordingNote(getState(), noteId)))
    .map(({ noteId }) => noteId);
};

/**
 * Sends meetings again if their last request may not have reached the server. Leaves out meetings that the server has
 * rejected.
 */
export const resendPendingMeetings = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  for (const { noteId, pending } of savedRecordings())
    if (pending?.sent && (!(await dispatch(saveRecordingAsMeeting(noteId))) || !stillSignedIn())) return;
};

/**
 * Creates the data of a recording that only the host knows. If this page shows another recording, the current calendar
 * event may belong to that one, so it is left out.
 */
const unseenRecording = (): AppThunk<SavedRecording> => (_dispatch, getState) => {
  const recording = newRecording(getState());
  if (selectRecording(getState()).noteId === null) return recording;
  return { ...recording, title: null, titleIsStandIn: false, endsAt: null, calendarEventId: null, notebookId: null };
};

/** Saves a finished recording from the host as a meeting. */
export const submitMeeting =
  (given: SubmittedMeeting): AppThunk<Promise<void>> =>
  async (dispatch) => {
    let [noteId] = dispatch(undeliveredRecordings());
    if (!noteId) {
      const unseen = dispatch(unseenRecording());
      keepRecording(unseen);
      ({ noteId } = unseen);
    }
    updateSavedRecording(noteId, { pending: pendingMeeting(given) });
    if (await dispatch(saveRecordingAsMeeting(noteId))) await dispatch(resendPendingMeetings());
  };

/**
 * Saves a recording with the transcript lines that this page has received, because the host doesn't deliver the
 * recording.
 */
export const submitFromTranscript =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const heard = await loadTranscriptLines(noteId);
    const recording = findSavedRecording(noteId);
    if (!stillSignedIn() || !recording || recording.pending) return;
    // After a restart of the host (`isAbandoned`), the last words may be missing. With `lengthMs`, the transcript says
    // how much is missing.
    const lengthMs = recording.isAbandoned ? recording.lengthMs : undefined;
    updateSavedRecording(noteId, { pending: pendingMeeting(meetingFromTranscript(heard, lengthMs)) });
    await dispatch(saveRecordingAsMeeting(noteId));
  };

/**
 * Saves the recordings that the host hasn't delivered yet when it is stopped. `response` is its response to the stop,
 * which contains their transcripts in the same order. If transcripts are missing, those of the oldest recordings are.
 */
export const submitLastRecordings =
  (response: Promise<{ meetings?: SubmittedMeeting[] }>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const noteIds = dispatch(undeliveredRecordings());
    for (const noteId of noteIds) lastRecordings.add(noteId);
    const { meetings = [] } = await response;
    if (!stillSignedIn()) return;
    for (const [index, noteId] of noteIds.entries()) {
      lastRecordings.delete(noteId);
      const meeting = meetings.at(index - noteIds.length);
      if (meeting) {
        updateSavedRecording(noteId, { pending: pendingMeeting(meeting) });
        void dispatch(saveRecordingAsMeeting(noteId));
      } else void dispatch(submitFromTranscript(noteId));
    }
  };

export const retryPendingSubmitAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { noteId, pending } = selectRecording(getState());
  if (noteId !== null && pending && (await dispatch(saveRecordingAsMeeting(String(noteId)))))
    await dispatch(resendPendingMeetings());
};
