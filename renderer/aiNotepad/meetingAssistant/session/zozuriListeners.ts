import { collapseSpaces } from '../../../../common/collapseSpaces';
import { cutText } from '../../../../common/cutText';
import { isRecord } from '../../../../common/isRecord';
import type { CaptureState, SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { endWriting, isWriting } from '../../../foundation/inputGuard/writing';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { textOrEmpty } from '../../../server/chatAdapters/valueRules';
import {
  captureContextSet,
  captureNotebookChosen,
  recordingEngineChanged,
  recordingStateMirrored,
  zozuriCallSignalUpdated,
  zozuriCaptureStarted,
  zozuriCaptureStopped,
  zozuriHealthUpdated,
  zozuriToastDismissed,
} from '../../aiNotepadSlice';
import { addCaptureBarLine, echoHintFor } from '../../recording/recordingControls';
import { recordingLengthMs } from '../../recording/recordingFacts';
import { showRecordingNote, startRecordingNote } from '../../recording/recordingNote';
import { updateSavedRecording } from '../../recording/savedRecordings';
import { selectNotepadPreferences, selectRecording } from '../../selectors/captureSelectors';
import { requestTranscriptionTicket } from '../../service/operations/captures';
import { moveRecordingToList } from '../handover/recordingEnds';
import { submitMeeting } from '../handover/submitMeeting';
import { resolveCaptureContext } from '../prompts/captureContext';
import { addTranscriptEvent } from './addTranscriptEvent';
import { watchHandOver } from './handOverWatch';
import { clearCaptureTimeout } from './startCapture';

const MOST_LINE_CHARS = 1000;

/** Creates the note for a capture that has begun, no matter how it was started. */
const onCaptureStart = (): AppThunk => (dispatch, getState) => {
  const { upcoming, zozuri } = getState().aiNotepad;
  clearCaptureTimeout();
  dispatch(moveRecordingToList());
  dispatch(zozuriCaptureStarted());
  const context = resolveCaptureContext(upcoming.meetings);
  if (context) {
    const { title, calendarEventId, calendarProvider } = context;
    dispatch(captureContextSet({ title, calendarEventId, calendarProvider }));
  } else dispatch(captureContextSet(null));
  // Doesn't open the note while the user is typing, or if recordings start automatically. When the user starts a
  // recording, `onCaptureFocus` opens its note in any case.
  const isQuiet = isWriting() || selectNotepadPreferences(getState())?.auto_capture === 'auto';
  dispatch(startRecordingNote({ startedAt: Date.now(), callApp: zozuri.matchedApp, isQuiet }));
  // The notebook was chosen only for this recording. The next one may start before this one is saved.
  dispatch(captureNotebookChosen(null));
};

/**
 * Stores the length of the recording. If the host quits before everything is transcribed, the transcript can then show
 * how much is missing.
 */
const saveRecordingLength =
  (capture: CaptureState): AppThunk =>
  (_dispatch, getState) => {
    const { noteId } = selectRecording(getState());
    if (noteId === null || capture.startedAt === null) return;
    updateSavedRecording(noteId, { lengthMs: recordingLengthMs(capture) });
  };

/**
 * Called when the user has started a recording or wants to see the running one. Its note opens and gets the keyboard
 * focus, even if the user was typing elsewhere.
 */
const onCaptureFocus = (): AppThunk => (dispatch) => {
  endWriting();
  dispatch(showRecordingNote());
};

const onHint =
  (kind: string | undefined): AppThunk =>
  (_dispatch, getState) => {
    const text = kind && echoHintFor(kind, selectRecording(getState()).noteId);
    if (text) showToast(text, 'info');
  };

/** Adds a line from the capture bar to the note. If that fails, the reply tells the bar to restore the line. */
const onCaptureBarLine =
  (line: unknown): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (!isRecord(line) || typeof line.id !== 'string' || typeof line.text !== 'string') return;
    const { id } = line;
    const text = cutText(collapseSpaces(line.text), MOST_LINE_CHARS).trim();
    if (!text || id.length < 1 || id.length > 64) return;
    let ok = false;
    try {
      ok = (await dispatch(addCaptureBarLine(text))) === true;
    } catch (failure) {
      log.warn('[zozuri/captureLine] adding the line failed', failure);
    }
    platform.zozuri.replyCaptureAddLine({ id, ok });
  };

/**
 * Requests access to transcription in the cloud for the host. Without access, the host transcribes on this computer.
 */
const onTicketRequest =
  (request: unknown): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const { requestId, sessionId }: Record<string, unknown> = isRecord(request) ? request : {};
    if (!textOrEmpty(requestId)) return;
    const token = getState().auth.sessionId ?? '';
    const ticket = await requestTranscriptionTicket(token, textOrEmpty(sessionId)).catch(() => null);
    platform.ipc.send('zozuri:relay-ticket', { requestId, ticket });
  };

const handOverOf = ({ transcript, notes, segments, durationSec, templateId }: SubmittedMeeting): SubmittedMeeting => ({
  transcript: transcript ?? '',
  notes: notes ?? '',
  segments: Array.isArray(segments) ? segments : [],
  ...(durationSec !== undefined && { durationSec }),
  ...(typeof templateId === 'string' && templateId && { templateId }),
});

/** Handles the host's messages about meetings. Returns functions that stop listening. */
export const zozuriListeners = (): AppThunk<Array<() => void>> => (dispatch, getState) => {
  const { zozuri, ipc } = platform;
  let host: CaptureState | null = null;

  /**
   * Copies the host's recording state to the Redux store. The state of a new recording is copied only after
   * `onCaptureStart`. Before that event, it would change the note of the previous recording.
   */
  function mirror(): void {
    if (host && (!host.recording || getState().aiNotepad.zozuri.captureActive)) dispatch(recordingStateMirrored(host));
  }

  return [
    zozuri.onCallSignalUpdate(({ state, confidence, matchedApp }) =>
      dispatch(zozuriCallSignalUpdated({ state, confidence, matchedApp })),
    ),
    zozuri.onHealth(({ status }) => dispatch(zozuriHealthUpdated({ status }))),
    zozuri.onCaptureStart(() => {
      dispatch(onCaptureStart());
      mirror();
    }),
    zozuri.onCaptureState((state) => {
      if (host?.recording && !state.recording) dispatch(saveRecordingLength(host));
      host = state;
      mirror();
    }),
    zozuri.onCaptureFocus(() => dispatch(onCaptureFocus())),
    zozuri.onCaptureHint((hint) => dispatch(onHint(hint?.kind))),
    zozuri.onCaptureEngine((notice) =>
      dispatch(recordingEngineChanged(notice?.engine === 'cloud' ? 'cloud' : 'on_device')),
    ),
    zozuri.onCaptureAddLine((line) => void dispatch(onCaptureBarLine(line))),
    zozuri.onCaptureStop(() => {
      // The host also sends `captureStop` when the transcription fails to start. The capture itself then continues. At
      // the end of a capture, the host sends the new state first.
      if (host?.recording !== false) return;
      dispatch(zozuriCaptureStopped());
      dispatch(watchHandOver());
    }),
    zozuri.onTranscript((event) => dispatch(addTranscriptEvent(event))),
    zozuri.onSubmitMeeting((meeting) => void dispatch(submitMeeting(handOverOf(meeting)))),
    zozuri.onToastDismissed(() => dispatch(zozuriToastDismissed())),
    ipc.on('zozuri:request-relay-ticket', (request) => void dispatch(onTicketRequest(request))),
  ];
};
