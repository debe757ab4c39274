import { meetingAppDisplayName } from '../../../common/zozuri/meetingAppDisplayName';
import { log } from '../../foundation/log/log';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import {
  meetingSelected,
  meetingUpserted,
  noteEditorOpened,
  recordingDraftKept,
  recordingNoteCreated,
  recordingTicked,
} from '../aiNotepadSlice';
import { showNotesList } from '../list/showNotesList';
import { selectRecording } from '../notepadSelectors';
import { newLocalNoteId } from '../notesCache/noteKeys';
import { recordingElapsedMs, recordingLengthMs, recordingMeetingPlaceholder } from './recordingFacts';
import { keepRecording, type SavedRecording, updateSavedRecording } from './savedRecordings';

const TAG = '[aiNotepad/recording]';
const TICKER = 'recording note';
const TICK_MS = 30_000;

export const stopRecordingTicker = (): void => stopSessionTimer(TICKER);

/** Updates the recording's duration in the list of notes every 30 seconds. */
const tick = (): AppThunk => (dispatch) => startSessionTimer(TICKER, TICK_MS, () => dispatch(countTime()));

const countTime = (): AppThunk => (dispatch, getState) => {
  const recording = selectRecording(getState());
  if (recording.noteId === null || (recording.phase !== 'recording' && recording.phase !== 'paused')) return;
  dispatch(recordingTicked({ durationSec: Math.round(recordingElapsedMs(recording) / 1000) }));
  // After a crash, the stored length shows how much of the transcript is missing.
  updateSavedRecording(recording.noteId, { lengthMs: recordingLengthMs(recording) });
  dispatch(tick());
};

/** Opens the note of the given recording. By default, opens the note of the current one. */
export const showRecordingNote =
  (given?: string): AppThunk =>
  (dispatch, getState) => {
    const noteId = given ?? selectRecording(getState()).noteId;
    if (noteId === null) return;
    dispatch(showNotesList());
    dispatch(meetingSelected({ meetingId: noteId, focusNote: true }));
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
  };

interface RecordingStart {
  /** A running recording whose window was closed or reloaded, or a finished one that the server hasn't saved. */
  restored?: SavedRecording | null;
  callApp?: string | null;
  startedAt?: number;
  /** True when the note must not be opened, for example because the user is typing elsewhere. */
  isQuiet?: boolean;
}

/** Returns the title from the calendar. Without one, returns a temporary title with the name of the call's app. */
function titleOf({ aiNotepad }: RootState, { restored, callApp }: RecordingStart) {
  const real = (restored?.titleIsStandIn ? null : restored?.title) || aiNotepad.captureContext?.title;
  if (real) return { title: real, titleIsStandIn: false };
  const app = meetingAppDisplayName(callApp);
  const standIn = restored?.title || (app ? fillTemplate('ai_notepad_untranscribed_call_title', { app }) : null);
  return { title: standIn, titleIsStandIn: standIn !== null };
}

/** Returns the data of a new recording, or of `start.restored` when that recording is continued. */
export function newRecording(state: RootState, start: RecordingStart = {}): SavedRecording {
  const { restored } = start;
  const { captureContext, upcoming } = state.aiNotepad;
  const calendarEventId = captureContext?.calendarEventId ?? null;
  const event = upcoming.meetings.find((meeting) => calendarEventId && meeting.calendar_event_id === calendarEventId);
  return {
    noteId: restored?.noteId ?? newLocalNoteId(),
    ...titleOf(state, start),
    startedAt: restored?.startedAt ?? start.startedAt ?? Date.now(),
    endsAt: restored?.endsAt ?? event?.ends_at ?? null,
    calendarEventId: calendarEventId ?? restored?.calendarEventId ?? null,
    calendarProvider: captureContext?.calendarProvider ?? restored?.calendarProvider ?? null,
    notebookId: restored ? restored.notebookId : state.aiNotepad.captureNotebookId,
    html: restored?.html ?? '',
    pending: restored?.pending ?? null,
    lengthMs: restored?.lengthMs,
  };
}

/** Creates and opens the note for a new recording. If a recording is already running, opens its note instead. */
export const startRecordingNote =
  (start: RecordingStart = {}): AppThunk<Id> =>
  (dispatch, getState) => {
    const running = selectRecording(getState());
    if (running.noteId !== null && running.phase !== 'idle' && running.phase !== 'failed') {
      dispatch(showRecordingNote());
      return running.noteId;
    }
    const recording = newRecording(getState(), start);
    const { noteId, title, titleIsStandIn, startedAt, endsAt, notebookId, html } = recording;
    const lengthMs = start.restored?.pending ? start.restored.lengthMs : undefined;
    dispatch(
      meetingUpserted(recordingMeetingPlaceholder({ id: noteId, title, startedAt, html, lengthMs, notebookId })),
    );
    dispatch(recordingNoteCreated({ noteId, startedAt, title, titleIsStandIn, endsAt }));
    if (html) {
      dispatch(noteEditorOpened({ meetingId: noteId, notes: html }));
      dispatch(recordingDraftKept({ meetingId: noteId }));
    }
    if (!start.isQuiet) dispatch(showRecordingNote());
    keepRecording(recording);
    stopRecordingTicker();
    dispatch(tick());
    log.info(`${TAG} the meeting opened in its note ${noteId}`);
    return noteId;
  };
