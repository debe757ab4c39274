import { collapseSpaces } from '../../../common/collapseSpaces';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import {
  meetingUpserted,
  noteDraftChanged,
  recordingPhaseSet,
  recordingQuestionCleared,
  recordingSecondCallDismissed,
} from '../aiNotepadSlice';
import { allowEditorReplacement } from '../detail/useKeepActiveEditor';
import { selectMeetingById, selectNoteHtml, selectRecording } from '../notepadSelectors';
import { appendBulletToNoteHtml } from '../noteText/convertNoteText';
import { saveNoteNow } from '../saving/saveNote';
import { stopRecordingTicker } from './recordingNote';

const TAG = '[aiNotepad/recording]';

export const togglePauseRecording = (): AppThunk => (dispatch, getState) => {
  const { phase } = selectRecording(getState());
  if (phase === 'recording') {
    dispatch(recordingPhaseSet('paused'));
    platform.zozuri.pauseCapture();
  } else if (phase === 'paused') {
    dispatch(recordingPhaseSet('recording'));
    platform.zozuri.resumeCapture();
  }
};

/** Shows that the recording has ended and is being saved. */
export const showRecordingEnd = (): AppThunk => (dispatch, getState) => {
  dispatch(recordingPhaseSet('stopping'));
  const meeting = selectMeetingById(getState(), selectRecording(getState()).noteId);
  if (meeting) dispatch(meetingUpserted({ ...meeting, status: 'saving' }));
  stopRecordingTicker();
};

/** Stops the recording, so that the AI can write the notes from the transcript. */
export const stopRecording = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const isRunning = () => ['recording', 'paused'].includes(selectRecording(getState()).phase);
  const { noteId } = selectRecording(getState());
  if (noteId === null || !isRunning()) return;
  const stillSignedIn = whileSignedIn(getState);
  await dispatch(saveNoteNow(noteId));
  // Does nothing if the recording was stopped meanwhile, for example by a second click.
  if (!stillSignedIn() || selectRecording(getState()).noteId !== noteId || !isRunning()) return;
  allowEditorReplacement();
  dispatch(showRecordingEnd());
  log.info(`${TAG} stop and write notes`);
  platform.zozuri.finishCapture();
};

/** Called when the user has answered whether the meeting is over. */
export const answerStopQuestion =
  (isOver: boolean): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (isOver) return dispatch(stopRecording());
    dispatch(recordingQuestionCleared());
    platform.zozuri.answerCaptureQuestion(false);
  };

export const dismissSecondCallWarning = (): AppThunk => (dispatch) => {
  dispatch(recordingSecondCallDismissed());
  platform.zozuri.dismissSecondCall();
};

/** Adds a line that was typed in the capture bar to the end of the note. Returns true when the note was saved. */
export const addCaptureBarLine =
  (text: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { noteId } = selectRecording(getState());
    if (noteId === null) {
      log.warn(`${TAG} a line from the bar, but no meeting is being recorded`);
      return false;
    }
    const line = collapseSpaces(text);
    if (!line) return false;
    const draft = appendBulletToNoteHtml(selectNoteHtml(getState(), noteId), line);
    dispatch(noteDraftChanged({ meetingId: noteId, draft }));
    const isSaved = (await dispatch(saveNoteNow(noteId))) !== false;
    log.info(`${TAG} a line from the bar is in the note (${line.length} chars)`);
    return isSaved;
  };

let lastHintFor: string | number | null = null;

/**
 * Returns a hint if the recording has an echo. Null for other problems, and if the previous hint was for the same
 * recording.
 */
export function echoHintFor(problem: string, id: string | number | null | undefined): string | null {
  if (problem !== 'echo' || id == null || id === lastHintFor) return null;
  lastHintFor = id;
  return translator.__('ai_notepad_echo_hint');
}
