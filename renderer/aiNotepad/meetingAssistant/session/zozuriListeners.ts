import { collapseSpaces } from '../../../../common/collapseSpaces';
import { cutText } from '../../../../common/cutText';
import { isRecord } from '../../../../common/isRecord';
import type { CaptureState, SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { log } from '../../../foundation/log/log';
import { endWriting, isWriting } from '../../../foundation/meantInput/writing';
import { platform } from '../../../foundation/platform/platform';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { textOrEmpty } from '../../../server/chatAdapters/valueRules';
import {
  captureContextSet,
  recordingEngineChanged,
  recordingStateMirrored,
  zozuriCallSignalUpdated,
  zozuriCaptureStarted,
  zozuriCaptureStopped,
  zozuriHealthUpdated,
  zozuriModelProgress,
  zozuriModelStatusChanged,
  zozuriToastDismissed,
} from '../../aiNotepadSlice';
import { changeKeptRecording } from '../../recording/keptRecordings';
import { addCaptureBarLine, echoHintFor } from '../../recording/recordingControls';
import { recordingLengthMs } from '../../recording/recordingFacts';
import { showRecordingNote, startRecordingNote } from '../../recording/recordingNote';
import { selectNotepadPreferences, selectRecording } from '../../selectors/captureSelectors';
import { requestTranscriptionTicket } from '../../service/operations/captures';
import { setRecordingAside } from '../handover/recordingEnds';
import { submitMeeting } from '../handover/submitMeeting';
import { resolveCaptureContext } from '../prompts/captureContext';
import { watchHandOver } from './handOverWatch';
import { takeTranscript } from './heardLines';
import { captureBegan } from './startCapture';

const MOST_LINE_CHARS = 1000;

/** A capture has begun, whoever started it: it gets its note. */
const onCaptureStart = (): AppThunk => (dispatch, getState) => {
  const { upcoming, zozuri } = getState().aiNotepad;
  captureBegan();
  dispatch(setRecordingAside());
  dispatch(zozuriCaptureStarted());
  const context = resolveCaptureContext(upcoming.meetings);
  if (context) {
    const { title, calendarEventId, calendarProvider } = context;
    dispatch(captureContextSet({ title, calendarEventId, calendarProvider }));
  } else dispatch(captureContextSet(null));
  // The capture may have begun by itself; when the person has asked for it, the host says so next.
  const isQuiet = isWriting() || selectNotepadPreferences(getState())?.auto_capture === 'auto';
  dispatch(startRecordingNote({ startedAt: Date.now(), callApp: zozuri.matchedApp, isQuiet }));
};

/** Should the host end before all is written down, this tells how much is missing. */
const keepLength =
  (capture: CaptureState): AppThunk =>
  (_dispatch, getState) => {
    const { noteId } = selectRecording(getState());
    if (noteId === null || capture.startedAt === null) return;
    changeKeptRecording(noteId, { lengthMs: recordingLengthMs(capture) });
  };

/** The person wants to see the running recording. They may have said so in another window, in the middle of a sentence here. */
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

/** A line that the person has typed in the capture bar, which gives it back when it doesn't get into the note. */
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

/** Without a ticket the host writes down what is said on this machine. */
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

/** What the meeting assistant's host tells this page. Answers how to stop listening. */
export const zozuriListeners = (): AppThunk<Array<() => void>> => (dispatch, getState) => {
  const { zozuri, ipc } = platform;
  let host: CaptureState | null = null;

  /** The state of a new capture comes before its start: until then the note is that of the capture before. */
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
      if (host?.recording && !state.recording) dispatch(keepLength(host));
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
      // The end of a capture is told twice, and the next may have begun in between.
      if (host?.recording) return;
      dispatch(zozuriCaptureStopped());
      dispatch(watchHandOver());
    }),
    zozuri.onModelStatus(({ state, version, error, retryable }) =>
      dispatch(
        zozuriModelStatusChanged({
          state: state === 'not-downloaded' ? 'unknown' : state,
          ...(version !== undefined && { version }),
          ...(error !== undefined && { error }),
          ...(retryable !== undefined && { retryable }),
        }),
      ),
    ),
    zozuri.onModelProgress((progress) => dispatch(zozuriModelProgress(progress))),
    zozuri.onTranscript((event) => dispatch(takeTranscript(event))),
    zozuri.onSubmitMeeting((meeting) => void dispatch(submitMeeting(handOverOf(meeting)))),
    zozuri.onToastDismissed(() => dispatch(zozuriToastDismissed())),
    ipc.on('zozuri:request-relay-ticket', (request) => void dispatch(onTicketRequest(request))),
  ];
};
