import type { SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import {
  changeKeptRecording,
  type KeptRecording,
  keepRecording,
  keptRecording,
  keptRecordings,
  readHeard,
} from '../../recording/keptRecordings';
import { newRecording } from '../../recording/recordingNote';
import { selectIsRecordingNote, selectRecording } from '../../selectors/captureSelectors';
import { fileRecording } from './fileRecording';
import { heardMeeting } from './heardMeeting';
import { pendingMeeting } from './meetingRequest';

/**
 * Returns the finished recordings that the host hasn't delivered yet. The oldest comes first, because the host delivers
 * them in this order.
 */
export const recordingsToCome = (): AppThunk<string[]> => (_dispatch, getState) => {
  const { captureActive } = getState().aiNotepad.zozuri;
  const { phase } = selectRecording(getState());
  const isRunning = captureActive && (phase === 'recording' || phase === 'paused');
  return keptRecordings()
    .filter(({ pending, isAbandoned }) => !pending && !isAbandoned)
    .filter(({ noteId }) => !(isRunning && selectIsRecordingNote(getState(), noteId)))
    .map(({ noteId }) => noteId);
};

/**
 * Sends meetings again if their last request may not have reached the server. Leaves out meetings that the server has
 * rejected.
 */
export const fileWaiting = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  for (const { noteId, pending } of keptRecordings())
    if (pending?.sent && (!(await dispatch(fileRecording(noteId))) || !stillSignedIn())) return;
};

/**
 * Creates the data of a recording that only the host knows. If this page shows another recording, the current calendar
 * event may belong to that one, so it is left out.
 */
const unseenRecording = (): AppThunk<KeptRecording> => (_dispatch, getState) => {
  const recording = newRecording(getState());
  if (selectRecording(getState()).noteId === null) return recording;
  return { ...recording, title: null, titleIsStandIn: false, endsAt: null, calendarEventId: null, notebookId: null };
};

/** Saves a finished recording from the host as a meeting. */
export const submitMeeting =
  (given: SubmittedMeeting): AppThunk<Promise<void>> =>
  async (dispatch) => {
    let [noteId] = dispatch(recordingsToCome());
    if (!noteId) {
      const unseen = dispatch(unseenRecording());
      keepRecording(unseen);
      ({ noteId } = unseen);
    }
    changeKeptRecording(noteId, { pending: pendingMeeting(given) });
    if (await dispatch(fileRecording(noteId))) await dispatch(fileWaiting());
  };

/**
 * Saves a recording with the transcript lines that this page has received, because the host doesn't deliver the
 * recording.
 */
export const submitHeard =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const heard = await readHeard(noteId);
    const recording = keptRecording(noteId);
    if (!stillSignedIn() || !recording || recording.pending) return;
    // After a restart of the host (`isAbandoned`), the last words may be missing. With `lengthMs`, the transcript says
    // how much is missing.
    const lengthMs = recording.isAbandoned ? recording.lengthMs : undefined;
    changeKeptRecording(noteId, { pending: pendingMeeting(heardMeeting(heard, lengthMs)) });
    await dispatch(fileRecording(noteId));
  };

export const retryPendingSubmitAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { noteId, pending } = selectRecording(getState());
  if (noteId !== null && pending && (await dispatch(fileRecording(String(noteId))))) await dispatch(fileWaiting());
};
