import { missingSeconds } from '../../../../packages/zozuri-lib/main/transcript/formatTranscriptTurns';
import { isWindowFocused } from '../../../foundation/isWindowFocused';
import { log } from '../../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { showToast, TOAST_MS, type ToastOptions } from '../../../foundation/utils/showToast';
import { showLossWarning } from '../../../realtime/notices/showLossWarning';
import { outcomeOfChange } from '../../../server/lostResponses/outcomeOfChange';
import { recordingPhaseSet } from '../../aiNotepadSlice';
import { createTypedNote } from '../../capture/typedNotes';
import { noteHtmlToPlainText } from '../../noteText/convertNoteText';
import { titleAfter } from '../../noteText/noteTitles';
import { hasPictures } from '../../noteText/unsupportedParts';
import { findSavedRecording, type SavedRecording, updateSavedRecording } from '../../recording/savedRecordings';
import type { NotepadMeeting } from '../../records/meetingRecords';
import type { PendingMeeting } from '../../records/PendingMeeting';
import { sameId } from '../../records/sameId';
import { selectIsRecordingNote, selectRecording } from '../../selectors/captureSelectors';
import { AiNotepadApiError } from '../../service/AiNotepadApiError';
import { newIdempotencyKey } from '../../service/newIdempotencyKey';
import { type CreatedMeeting, createMeeting, type NewMeeting } from '../../service/operations/meetings';
import { transcriptGapLabel } from '../../transcript/liveSegments';
import { meetingRequest, recordingTitle, withoutEvent } from './meetingRequest';
import {
  convertNoteToMeeting,
  currentNoteHtml,
  discardRecordingNote,
  openSubmittedMeeting,
  showUnsaved,
} from './recordingEnds';

const TAG = '[zozuri/submitMeeting]';

const failureTexts: Record<string, string | undefined> = {
  capture_disabled_by_policy: 'ai_notepad_capture_disabled_by_policy',
  consent_required: 'ai_notepad_capture_consent_required',
};

/**
 * Opens the saved meeting if the user is in another window. If they are doing something else in this window, their next
 * words would be lost. In this case, returns an "Open" button for the toast instead.
 */
type ShowMeeting = (meeting: NotepadMeeting) => ToastOptions['action'];

/** Saves the typed text as a note, because the recording contains no speech. */
const fileTypedNotes =
  (recording: SavedRecording, pending: PendingMeeting, notes: string, show: ShowMeeting): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { durationSec } = pending;
    log.info(`${TAG}[diag] empty transcript: durationSec=${durationSec ?? 'unknown'} typedNotesChars=${notes.length}`);
    if (!notes && !hasPictures(dispatch(currentNoteHtml(recording.noteId)))) {
      log.info(`${TAG} empty transcript and no notes — nothing to save`);
      showToast('ai_notepad_nothing_transcribed_nothing_saved', 'warning');
      dispatch(discardRecordingNote(recording));
      return true;
    }
    const stillSignedIn = whileSignedIn(getState);
    const title = recordingTitle(getState(), recording);
    const { noteId, notebookId } = recording;
    const html = dispatch(currentNoteHtml(noteId));
    // A retry with the same text uses the same idempotency key, so that the server creates only one note.
    const sent =
      pending.sent?.html === html ? pending.sent : { request: { idempotencyKey: newIdempotencyKey() }, html };
    updateSavedRecording(noteId, { pending: { ...pending, sent } });
    log.info(
      `${TAG} empty transcript — saving the typed notes as a note${title ? ' (its title)' : ' (the server names it)'}`,
    );
    const result = await dispatch(
      createTypedNote(notes, {
        ...(title && { title }),
        structureWithAi: false,
        ...(notebookId !== null && { notebookId }),
        idempotencyKey: sent.request.idempotencyKey,
      }),
    );
    if (!stillSignedIn()) return false;
    if (!result.ok) {
      showToast('ai_notepad_untranscribed_notes_kept', 'error');
      dispatch(showUnsaved(recording, { ...pending, sent }));
      return false;
    }
    const { meeting } = result;
    // The user may have changed the first line while the server was creating the note. If this line is the title, the
    // title changes too.
    const known = { ...meeting, notes_html: meeting.notes_html ?? html };
    const newTitle = titleAfter(known, dispatch(currentNoteHtml(noteId)));
    // Clears the fields that were set for the recording. For example, `can_delete` could keep the user from deleting
    // the note.
    const plain = { status: undefined, duration_sec: undefined, can_delete: undefined, ...meeting, title: newTitle };
    await dispatch(convertNoteToMeeting(recording, { meeting: plain, text: notes, hasTitle: Boolean(title) }));
    showToast('ai_notepad_nothing_transcribed_check_mic', 'warning', { action: show(meeting), autoClose: TOAST_MS });
    return true;
  };

async function create(token: string | null | undefined, request: NewMeeting) {
  const first = await createMeeting(token, request);
  let created: CreatedMeeting = first;
  if (first.processingReason === 'already_exists') {
    log.info(
      `${TAG} a note already exists for calendar event ${request.calendarEventId} (id=${first.meeting?.id}) — saving this capture as a separate note`,
    );
    created = await createMeeting(token, withoutEvent(request));
  }
  if (created.meeting?.id == null) throw new Error('createMeeting returned no meeting');
  return created.meeting;
}

function logRequest({ source, title, calendarEventId, templateId, segments }: NewMeeting): void {
  const facts = [
    title && `title=${JSON.stringify(title)}`,
    calendarEventId && `calendar_event=${calendarEventId}`,
    templateId != null && `template=${templateId}`,
    `segments=${segments?.length ?? 0}`,
  ];
  log.info(`${TAG} submitting as source=${source} ${facts.filter(Boolean).join(' ')}`);
}

/** Shows that the meeting is saved, and how much of it is missing in the transcript. */
function showSavedToast(transcript: string, action: ToastOptions['action']): void {
  const missing = missingSeconds(transcript);
  if (missing === 0) showToast('ai_notepad_capture_saved', 'success', { action, autoClose: action && TOAST_MS });
  else showLossWarning(null, `${translator.__('ai_notepad_capture_saved')} ${transcriptGapLabel(missing)}`, action);
}

const fileTranscript =
  (recording: SavedRecording, pending: PendingMeeting, notes: string, show: ShowMeeting): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sent, ...unsent } = pending;
    const { request } = sent ?? { request: meetingRequest(getState(), recording, pending, notes) };
    logRequest(request);
    const tried = { ...unsent, sent: { request } };
    updateSavedRecording(recording.noteId, { pending: tried });
    try {
      const meeting = await create(getState().auth.sessionId, request);
      // If the user has signed out meanwhile, the request stays on this device and is sent again at the next sign-in.
      // Its idempotency key keeps the server from creating a second meeting.
      if (!stillSignedIn()) return false;
      await dispatch(
        convertNoteToMeeting(recording, { meeting, text: request.note ?? '', hasTitle: Boolean(request.title) }),
      );
      log.info(`${TAG} meeting created id=${meeting.id}`);
      showSavedToast(pending.transcript, show(meeting));
      return true;
    } catch (failure) {
      log.error(TAG, failure);
      if (!stillSignedIn()) return false;
      dispatch(showUnsaved(recording, outcomeOfChange(failure) === 'unknown' ? tried : unsent));
      const code = failure instanceof AiNotepadApiError ? failure.code : '';
      showToast(failureTexts[code] ?? 'ai_notepad_capture_note_save_failed', 'error');
      return false;
    }
  };

const file =
  (noteId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const recording = findSavedRecording(noteId);
    const pending = recording?.pending;
    if (!recording || !pending) return false;
    const { phase } = selectRecording(getState());
    const isShown = selectIsRecordingNote(getState(), noteId);
    if (isShown && phase !== 'failed') dispatch(recordingPhaseSet('stopping'));
    const notes = noteHtmlToPlainText(dispatch(currentNoteHtml(noteId))).trim() || pending.notes || '';
    const show: ShowMeeting = ({ id }) => {
      const { aiNotepad, navigation } = getState();
      // Neither opens nor offers it if another meeting is being recorded by now.
      if (!isShown || selectRecording(getState()).noteId !== null) return undefined;
      const open = () => void dispatch(openSubmittedMeeting(id));
      if (!isWindowFocused()) {
        open();
        return undefined;
      }
      const isOpen = sameId(aiNotepad.selectedMeetingId, id) && navigation.showNotepadPanel;
      return isOpen ? undefined : { label: 'chat_open', onClick: open };
    };
    return dispatch((pending.transcript ? fileTranscript : fileTypedNotes)(recording, pending, notes, show));
  };

const running = new Map<string, Promise<boolean>>();
atSessionEnd(() => running.clear());

export const isBeingSaved = (noteId: string): boolean => running.has(noteId);

/** Saves a finished recording as a meeting on the server. Calls during a running attempt share its result. */
export const saveRecordingAsMeeting =
  (noteId: string): AppThunk<Promise<boolean>> =>
  (dispatch) => {
    const known = running.get(noteId);
    if (known) return known;
    const attempt = dispatch(file(noteId)).finally(() => {
      if (running.get(noteId) === attempt) running.delete(noteId);
    });
    running.set(noteId, attempt);
    return attempt;
  };
