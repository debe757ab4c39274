import { focusReturned } from '../../foundation/controls/returnedRow';
import { log } from '../../foundation/log/log';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed, meetingRemoved, meetingUpserted, noteLeavingChanged } from '../aiNotepadSlice';
import { discardRecordingNote } from '../meetingAssistant/handover/recordingEnds';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { removeNotes } from '../notesCache/removeNotes';
import { drain, whenDrained } from '../outbox/drain';
import { type OutboxEntry, outbox } from '../outbox/outbox';
import { dropQueuedWrites, syncOutbox } from '../outbox/outboxMirror';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { overtakenDeletion } from '../outbox/settleEntries';
import { findSavedRecording } from '../recording/savedRecordings';
import { type NotepadMeeting, serverTimeOf } from '../records/meetingRecords';
import { discardActiveEntry } from '../saving/activeEntries';
import { saveNoteNow } from '../saving/saveNote';
import { dropOutlineSaves, flushOutlineSave } from '../saving/saveOutline';
import { apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { currentListParams, loadMeetingsAsync } from './loadMeetingsAsync';

const UNDO_MS = 6000;

/**
 * Shows a note in a paler colour until the server has deleted or restored it. Otherwise, users would choose "Delete"
 * again on a slow network, and also delete the next note.
 */
const whileLeaving =
  (given: Id, request: AppThunk<Promise<void>>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // A new note can get its server ID at any time.
    const show = (isLeaving: boolean) =>
      dispatch(noteLeavingChanged({ meetingId: resolveServerMeetingId(given), isLeaving }));
    if (getState().aiNotepad.leavingNotes.includes(String(resolveServerMeetingId(given)))) return;
    show(true);
    try {
      await dispatch(request);
    } finally {
      show(false);
    }
  };

/** Restores a deleted note. Then sends `unsent`, the text that the server hadn't accepted before the deletion. */
const undoDelete =
  (meeting: NotepadMeeting, unsent: readonly OutboxEntry[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    try {
      await aiNotepadService.restoreMeeting(sessionId, meeting.id);
      if (unsent.length > 0) await outbox.replace([], unsent);
      if (!stillSignedIn()) return;
      if (unsent.length > 0) void dispatch(drain());
      void dispatch(loadNotebooksAsync());
      const shown = currentListParams();
      if (shown && sessionId) {
        await dispatch(loadMeetingsAsync(sessionId, shown));
        // If the list was already loading, its response may be older than the restored note.
        if (stillSignedIn() && !selectMeetingById(getState(), meeting.id))
          await dispatch(loadMeetingsAsync(sessionId, currentListParams() ?? shown));
      } else dispatch(meetingUpserted(meeting));
      focusReturned('note', meeting.id);
      showToast('ai_notepad_note_restored', 'success');
    } catch (failure) {
      log.error('[aiNotepad/undoDeleteMeeting]', failure);
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_note_restore_failed', 'error');
    }
  };

/**
 * Stores the deletion until the server can be reached. The deletion replaces all other unsent changes to the note.
 * Returns false when this device can't store the deletion.
 */
const queueDelete =
  (meetingId: Id, userId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const note = selectMeetingById(getState(), meetingId);
    // `changedAt` is the time of the last change that the user has seen or made. The list may not contain the user's
    // last save yet (`savedAt`). A note that somebody has changed since isn't deleted.
    const times = [note && serverTimeOf(note), selectNoteEditor(getState(), meetingId)?.savedAt];
    const changedAt = Math.max(...times.map((time) => Date.parse(time ?? '') || 0));
    await discardActiveEntry(String(meetingId));
    await dispatch(dropOutlineSaves(meetingId));
    const waiting = (await outbox.read(userId)).filter((entry) => String(entry.meetingId) === String(meetingId));
    const deletion = {
      kind: 'delete' as const,
      userId,
      meetingId,
      idempotencyKey: newIdempotencyKey(),
      queuedAt: Date.now(),
      attempts: 0,
      lastAttemptAt: null,
      payload: changedAt ? { changedAt } : null,
    };
    const kept = await outbox.replace(
      waiting.map(({ seq }) => seq),
      [deletion],
    );
    await dispatch(syncOutbox());
    return kept !== null;
  };

/**
 * Loads the trash again if the user has opened it before the server had deleted the note. If the trash was already
 * loading, its response may lack the note, so this may need a second request.
 */
const showInTrash =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    for (let attempt = 1; attempt <= 2; attempt += 1) {
      const shown = currentListParams();
      if (!stillSignedIn() || shown?.view !== 'trash' || selectMeetingById(getState(), meetingId)) return;
      await dispatch(loadMeetingsAsync(getState().auth.sessionId, shown));
    }
  };

interface DeleteOptions {
  /** True to show no messages. */
  quiet?: boolean;
}

const deleteOnServer =
  (meetingId: Id, tell: typeof showToast): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const meeting = selectMeetingById(getState(), meetingId);
    try {
      const { sessionId } = getState().auth;
      await runOwnRemoval(`note ${meetingId}`, () => aiNotepadService.deleteMeeting(sessionId, meetingId));
      if (!stillSignedIn()) return;
      const unsent = getState().aiNotepad.outbox.entries.filter(
        (entry) => entry.kind === 'note_save' && String(entry.meetingId) === String(meetingId),
      );
      await discardActiveEntry(String(meetingId));
      await dispatch(dropOutlineSaves(meetingId));
      void dispatch(dropQueuedWrites(meetingId));
      dispatch(removeNotes([meetingId]));
      broadcastNoteEvent('note-deleted', meetingId);
      void dispatch(loadNotebooksAsync());
      void dispatch(showInTrash(meetingId));
      const undo = meeting && { label: 'toast_undo', onClick: () => void dispatch(undoDelete(meeting, unsent)) };
      tell('ai_notepad_note_deleted', 'success', { autoClose: UNDO_MS, ...(undo && { action: undo }) });
    } catch (failure) {
      log.error('[aiNotepad/deleteMeeting]', failure);
      if (stillSignedIn()) tell(apiErrorMessage(failure) || 'ai_notepad_note_delete_failed', 'error');
      throw failure;
    }
  };

const deleteNote =
  (given: Id, tell: typeof showToast): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isLocal = () => isLocalNoteId(resolveServerMeetingId(given));
    // If the server is creating the note right now, its response would bring the note back after the deletion. So this
    // waits for that response.
    if (isLocalNoteId(given)) await whenDrained();
    if (!stillSignedIn()) return;
    if (isLocal()) {
      await discardActiveEntry(String(given));
      await dispatch(dropQueuedWrites(given));
      // A request that was already running may still create the note on the server, so this waits for the result.
      await whenDrained();
      if (!stillSignedIn()) return;
    }
    const meetingId = resolveServerMeetingId(given);
    if (isLocalNoteId(meetingId)) {
      const recording = findSavedRecording(meetingId);
      dispatch(recording ? discardRecordingNote(recording) : meetingRemoved({ meetingId }));
      tell('ai_notepad_note_deleted', 'success');
      return;
    }
    const userId = currentNotesUserId(getState());
    if (getState().navigation.isOnline !== false || !userId) {
      // Saves the last changes before the deletion. Otherwise undo couldn't restore them, and text that arrives after
      // the deletion would become a separate note.
      await Promise.all([dispatch(saveNoteNow(meetingId)), dispatch(flushOutlineSave(meetingId))]);
      // Changes that are already on their way to the server, or whose request has failed, must arrive before the deletion.
      const { entries } = getState().aiNotepad.outbox;
      if (entries.some((entry) => String(entry.meetingId) === String(meetingId))) await dispatch(drain());
      return stillSignedIn() ? dispatch(deleteOnServer(meetingId, tell)) : undefined;
    }
    if (await dispatch(queueDelete(meetingId, userId))) {
      dispatch(removeNotes([meetingId]));
      tell('ai_notepad_note_deleted_offline', 'success');
    } else tell('ai_notepad_delete_offline_failed', 'error');
  };

/**
 * Moves a note to the trash, even offline. A note that only this device has is deleted for good. Rejects if the request
 * fails.
 */
export const deleteMeetingAsync =
  (meetingId: Id, { quiet = false }: DeleteOptions = {}): AppThunk<Promise<void>> =>
  (dispatch) =>
    dispatch(quiet ? deleteNote(meetingId, () => '') : whileLeaving(meetingId, deleteNote(meetingId, showToast)));

/** Shows a note again that others have changed since the user deleted it offline. Offers to delete it anyway. */
overtakenDeletion.ask = (note) => (dispatch) => {
  dispatch(meetingPushed({ meeting: note, created: true }));
  const deleteAnyway = () => dispatch(deleteMeetingAsync(note.id)).catch(() => undefined);
  const title = note.title?.trim() || translator.__('ai_notepad_untitled_note');
  showToast(translateFormat('ai_notepad_deletion_overtaken', { title }), 'warning', {
    autoClose: false,
    action: { label: 'ai_notepad_delete', onClick: () => void deleteAnyway() },
  });
};

const restoreNote =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await aiNotepadService.restoreMeeting(getState().auth.sessionId, meetingId);
      if (!stillSignedIn()) return;
      const note = selectMeetingById(getState(), meetingId);
      if (currentListParams()?.view === 'trash') dispatch(removeNotes([meetingId]));
      // The user has opened another list during the request. Its response may already contain the note.
      else if (note) dispatch(meetingPushed({ meeting: { ...note, deleted_at: null }, created: true }));
      void dispatch(loadNotebooksAsync());
      showToast('ai_notepad_note_restored', 'success');
    } catch (failure) {
      log.error('[aiNotepad/restoreMeeting]', failure);
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_note_restore_failed', 'error');
      throw failure;
    }
  };

/** Takes a note out of the trash. Rejects on failure. */
export const restoreMeetingAsync = (meetingId: Id): AppThunk<Promise<void>> =>
  whileLeaving(meetingId, restoreNote(meetingId));
