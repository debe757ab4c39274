import type { CaptureState } from '../../../../common/zozuri/zozuriRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import {
  captureContextSet,
  recordingLinesRestored,
  recordingStateMirrored,
  zozuriCaptureStarted,
} from '../../aiNotepadSlice';
import { createTypedNote } from '../../capture/typedNotes';
import { noteHtmlToPlainText } from '../../noteText/convertNoteText';
import { hasPictures } from '../../noteText/unsupportedParts';
import { startRecordingNote } from '../../recording/recordingNote';
import {
  deleteSavedRecording,
  loadTranscriptLines,
  type SavedRecording,
  savedRecordings,
  updateSavedRecording,
} from '../../recording/savedRecordings';
import { selectRecording } from '../../selectors/captureSelectors';
import { sendFormattedNote, showUnsaved, warnAboutUnsaved } from '../handover/recordingEnds';
import { isBeingSaved, saveRecordingAsMeeting } from '../handover/saveRecordingAsMeeting';
import { submitFromTranscript, undeliveredRecordings } from '../handover/submitMeeting';
import { watchHandOver } from './handOverWatch';

/** Restores the calendar event to which the recording belongs. */
const restoreContext =
  ({ title, titleIsStandIn, calendarEventId, calendarProvider }: SavedRecording): AppThunk =>
  (dispatch) => {
    const given = titleIsStandIn ? null : title;
    if (given) dispatch(captureContextSet({ title: given, calendarEventId, calendarProvider }));
  };

/** Continues a recording after the page was reloaded. */
const goOnRecording =
  (host: CaptureState): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    log.info('[zozuri/restore] a recording is running — opening its note');
    const kept = savedRecordings().findLast(({ pending, isAbandoned }) => !pending && !isAbandoned);
    const startedAt = host.startedAt ?? kept?.startedAt ?? Date.now();
    dispatch(zozuriCaptureStarted());
    if (kept) dispatch(restoreContext(kept));
    const noteId = dispatch(startRecordingNote({ startedAt, restored: kept ? { ...kept, startedAt } : null }));
    dispatch(recordingStateMirrored(host));
    // Leaves out the unfinished sentence, because the host sends it again.
    const heard = await loadTranscriptLines(noteId, { isFinished: true });
    if (selectRecording(getState()).noteId === noteId) dispatch(recordingLinesRestored(heard));
  };

/** Saves a recording that was interrupted, for example by a crash or a sign-out. */
const fileEnded =
  (recording: SavedRecording): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { noteId, title, titleIsStandIn, notebookId, html, lengthMs } = recording;
    const heard = await loadTranscriptLines(noteId);
    if (!stillSignedIn()) return;
    // A recording with a `lengthMs` has lasted at least half a minute or has ended, so the user expects notes. It is
    // submitted even without speech, and a message says that nothing was transcribed.
    if (heard.length > 0 || lengthMs !== undefined) {
      log.info('[zozuri/restore] a recording ended with its window — saving what was heard');
      await dispatch(submitFromTranscript(noteId));
      return;
    }
    const text = noteHtmlToPlainText(html).trim();
    if (text || hasPictures(html)) {
      log.info('[zozuri/restore] a recording ended with its window — saving what was typed');
      const options = { ...(title && !titleIsStandIn && { title }), structureWithAi: false, notebookId };
      // A retry uses the same key, so that the server creates only one note.
      const result = await dispatch(createTypedNote(text, { ...options, idempotencyKey: noteId }));
      if (!stillSignedIn() || !result.ok) return;
      await dispatch(sendFormattedNote(result.meeting, text, html));
    }
    deleteSavedRecording(noteId);
  };

/**
 * Shows the last unsaved recording with a retry button. Tries to save the others automatically, because only one can be
 * shown.
 */
const offerUnsaved = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const { noteId: shownId } = selectRecording(getState());
  const unsaved = savedRecordings().filter(
    ({ noteId, pending }) => pending && noteId !== shownId && !isBeingSaved(noteId),
  );
  const last = shownId === null ? unsaved.pop() : undefined;
  if (last?.pending) {
    log.info('[zozuri/restore] a stopped recording was never saved — offering Retry');
    dispatch(restoreContext(last));
    dispatch(showUnsaved(last, last.pending));
    dispatch(warnAboutUnsaved(last));
  }
  for (const { noteId } of unsaved) if (!(await dispatch(saveRecordingAsMeeting(noteId))) || !stillSignedIn()) return;
};

/**
 * Restores the user's unsaved recordings after a reload, a restart or a sign-out. If the host has kept running, waits
 * for recordings that it may still deliver.
 */
export const restoreRecordingAsync =
  ({ hostWasRunning = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Must happen before anything is awaited. Otherwise, a recording that ends meanwhile would be saved twice.
    if (!hostWasRunning)
      for (const noteId of dispatch(undeliveredRecordings())) updateSavedRecording(noteId, { isAbandoned: true });
    const host = await platform.zozuri.getCaptureState();
    if (!stillSignedIn()) return;
    if (host?.recording && selectRecording(getState()).noteId === null) await dispatch(goOnRecording(host));
    await dispatch(offerUnsaved());
    if (!stillSignedIn()) return;
    if (hostWasRunning) dispatch(watchHandOver());
    for (const recording of savedRecordings())
      if (recording.isAbandoned && !recording.pending && stillSignedIn()) await dispatch(fileEnded(recording));
  };
