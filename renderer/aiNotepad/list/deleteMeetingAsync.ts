import { focusReturned } from '../../foundation/controls/returnedRow';
import { log } from '../../foundation/log/log';
import { byOwnHand } from '../../foundation/session/byOwnHand';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingRemoved, meetingUpserted } from '../aiNotepadSlice';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { removeNotes } from '../notesCache/removeNotes';
import { whenDrained } from '../outbox/drain';
import { outbox } from '../outbox/outbox';
import { dropQueuedWrites, syncOutbox } from '../outbox/outboxMirror';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { type NotepadMeeting, serverTimeOf } from '../records/meetingRecords';
import { dropGrowing } from '../saving/growingEntries';
import { saveNoteNow } from '../saving/saveNote';
import { dropOutlineSaves, flushOutlineSave } from '../saving/saveOutline';
import { apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { currentListParams, loadMeetingsAsync } from './loadMeetingsAsync';

const UNDO_MS = 6000;

const undoDelete =
  (meeting: NotepadMeeting): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    try {
      await aiNotepadService.restoreMeeting(sessionId, meeting.id);
      if (!stillSignedIn()) return;
      void dispatch(loadNotebooksAsync());
      const shown = currentListParams();
      if (shown && sessionId) await dispatch(loadMeetingsAsync(sessionId, shown));
      else dispatch(meetingUpserted(meeting));
      focusReturned('note', meeting.id);
      showToast('ai_notepad_note_restored', 'success');
    } catch (failure) {
      log.error('[aiNotepad/undoDeleteMeeting]', failure);
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_note_restore_failed', 'error');
    }
  };

/** The delete takes the place of whatever was to be sent of the note. False when this device can't keep it. */
const queueDelete =
  (meetingId: Id, userId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const note = selectMeetingById(getState(), meetingId);
    // The push that tells of one's own last words may have been lost with the connection.
    const times = [note && serverTimeOf(note), selectNoteEditor(getState(), meetingId)?.savedAt];
    const changedAt = Math.max(...times.map((time) => Date.parse(time ?? '') || 0)) || Date.now();
    await dropGrowing(String(meetingId));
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
      payload: { changedAt },
    };
    const kept = await outbox.replace(
      waiting.map(({ seq }) => seq),
      [deletion],
    );
    await dispatch(syncOutbox());
    return kept !== null;
  };

interface DeleteOptions {
  /** Without any words about it. */
  quiet?: boolean;
}

const deleteOnServer =
  (meetingId: Id, tell: typeof showToast): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const meeting = selectMeetingById(getState(), meetingId);
    try {
      const { sessionId } = getState().auth;
      await byOwnHand(`note ${meetingId}`, () => aiNotepadService.deleteMeeting(sessionId, meetingId));
      if (!stillSignedIn()) return;
      await dropGrowing(String(meetingId));
      await dispatch(dropOutlineSaves(meetingId));
      void dispatch(dropQueuedWrites(meetingId));
      dispatch(removeNotes([meetingId]));
      broadcastNoteEvent('note-deleted', meetingId);
      void dispatch(loadNotebooksAsync());
      const undo = meeting && { label: 'toast_undo', onClick: () => void dispatch(undoDelete(meeting)) };
      tell('ai_notepad_note_deleted', 'success', { autoClose: UNDO_MS, ...(undo && { action: undo }) });
    } catch (failure) {
      log.error('[aiNotepad/deleteMeeting]', failure);
      if (stillSignedIn()) tell(apiErrorMessage(failure) || 'ai_notepad_note_delete_failed', 'error');
      throw failure;
    }
  };

/** Moves a note to the trash, also offline. Rejects when the server refuses. */
export const deleteMeetingAsync =
  (given: Id, { quiet = false }: DeleteOptions = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const tell: typeof showToast = (...words) => (quiet ? '' : showToast(...words));
    const stillSignedIn = whileSignedIn(getState);
    const isLocal = () => isLocalNoteId(resolveServerMeetingId(given));
    // A note that is just being made would come back, also when its new id is known already.
    if (isLocalNoteId(given)) await whenDrained();
    if (!stillSignedIn()) return;
    if (isLocal()) {
      await dropGrowing(String(given));
      await dispatch(dropQueuedWrites(given));
      // A request that was already on its way makes the note all the same.
      await whenDrained();
      if (!stillSignedIn()) return;
    }
    const meetingId = resolveServerMeetingId(given);
    if (isLocalNoteId(meetingId)) {
      dispatch(meetingRemoved({ meetingId }));
      tell('ai_notepad_note_deleted', 'success');
      return;
    }
    const userId = currentNotesUserId(getState());
    if (getState().navigation.isOnline !== false || !userId) {
      // Undo brings back what has been saved, and what came after the delete would get a note of its own.
      await Promise.all([dispatch(saveNoteNow(meetingId)), dispatch(flushOutlineSave(meetingId))]);
      // So would what is on its way already.
      const { entries } = getState().aiNotepad.outbox;
      if (entries.some((entry) => String(entry.meetingId) === String(meetingId))) await whenDrained();
      return stillSignedIn() ? dispatch(deleteOnServer(meetingId, tell)) : undefined;
    }
    if (await dispatch(queueDelete(meetingId, userId))) {
      dispatch(removeNotes([meetingId]));
      tell('ai_notepad_note_deleted_offline', 'success');
    } else tell('ai_notepad_delete_offline_failed', 'error');
  };

/** Takes a note out of the trash. Rejects when that fails. */
export const restoreMeetingAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await aiNotepadService.restoreMeeting(getState().auth.sessionId, meetingId);
      if (!stillSignedIn()) return;
      // The note leaves the trash, and with it what the device has kept of it as a deleted one.
      dispatch(removeNotes([meetingId]));
      void dispatch(loadNotebooksAsync());
      showToast('ai_notepad_note_restored', 'success');
    } catch (failure) {
      log.error('[aiNotepad/restoreMeeting]', failure);
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_note_restore_failed', 'error');
      throw failure;
    }
  };
