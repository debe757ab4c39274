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

/** A recording that is over and that the host hasn't handed over yet, the oldest first: that is the order of its hand-overs. */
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
 * What didn't reach the server earlier gets another chance now that it answers. What it has refused waits for the person,
 * who can read why.
 */
export const fileWaiting = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  for (const { noteId, pending } of keptRecordings())
    if (pending?.sent && (!(await dispatch(fileRecording(noteId))) || !stillSignedIn())) return;
};

/**
 * A recording that this page knows nothing of. The calendar's meeting is that of the running one, where there is one.
 */
const unseenRecording = (): AppThunk<KeptRecording> => (_dispatch, getState) => {
  const recording = newRecording(getState());
  if (selectRecording(getState()).noteId === null) return recording;
  return { ...recording, title: null, titleIsStandIn: false, endsAt: null, calendarEventId: null, notebookId: null };
};

/** Makes the meeting of a capture that the host has finished. */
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

/** The host has nothing to hand over of these, or never will: what this page has heard of them becomes their meeting. */
export const submitHeard =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const heard = await readHeard(noteId);
    const recording = keptRecording(noteId);
    if (!stillSignedIn() || !recording || recording.pending) return;
    // A host that is still there has written down all that it could.
    const lengthMs = recording.isAbandoned ? recording.lengthMs : undefined;
    changeKeptRecording(noteId, { pending: pendingMeeting(heardMeeting(heard, lengthMs)) });
    await dispatch(fileRecording(noteId));
  };

/** The person tries again to save a meeting. */
export const retryPendingSubmitAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { noteId, pending } = selectRecording(getState());
  if (noteId !== null && pending && (await dispatch(fileRecording(String(noteId))))) await dispatch(fileWaiting());
};
