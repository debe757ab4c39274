import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import {
  meetingIdReconciled,
  meetingPushed,
  meetingRemoved,
  meetingSelected,
  meetingUpserted,
  quickNoteCompleted,
  quickNoteFailed,
  quickNoteRejected,
  quickNoteStarted,
} from '../aiNotepadSlice';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { newLocalNoteId } from '../notesCache/noteKeys';
import { drain } from '../outbox/drain';
import { syncOutbox } from '../outbox/outboxMirror';
import { rememberServerId, resolveServerMeetingId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';
import { saveNoteNow } from '../saving/saveNote';
import { moveDraftToServerId } from '../saving/startSavingNoteDrafts';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { shouldAddToList } from '../state/listScope';
import { createNoteOpener } from './createNoteOpener';
import { localNote } from './localNote';
import { type LocalNoteOptions, queueLocalNote } from './queueLocalNote';

/** 'title' when the server rejected the title, and 'network' for all other errors. */
export const createFailureReason = (failure: unknown): 'title' | 'network' =>
  failure instanceof AiNotepadApiError && failure.fieldErrors?.some(({ field }) => field === 'title')
    ? 'title'
    : 'network';

interface TypedNoteOptions extends Omit<LocalNoteOptions, 'text'> {
  notebookId?: Id | null;
}

type TypedNoteResult =
  { ok: true; meeting: NotepadMeeting; queued: boolean } | { ok: false; reason: 'title' | 'network' };

/** Returns the note with its server ID if the outbox has already sent the note. */
const underCurrentId = (meeting: NotepadMeeting): NotepadMeeting => ({
  ...meeting,
  id: resolveServerMeetingId(meeting.id),
});

const queueNote =
  (text: string, { notebookId, ...options }: TypedNoteOptions): AppThunk<Promise<TypedNoteResult | null>> =>
  async (dispatch, getState) => {
    const queued = await queueLocalNote(getState(), notebookId, { ...options, text });
    if (!queued) return null;
    dispatch(meetingUpserted(underCurrentId(queued)));
    await dispatch(syncOutbox());
    if (getState().navigation.isOnline !== false) void dispatch(drain());
    return { ok: true, meeting: underCurrentId(queued), queued: true };
  };

/** Creates a note from a text. If the server can't be reached, queues the note on this device. */
export const createTypedNote =
  (text: string, options: TypedNoteOptions = {}): AppThunk<Promise<TypedNoteResult>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // If this request fails, the note is queued and sent again, unless the server has rejected it. The key stays the
    // same, so that a lost response doesn't lead to two notes.
    const given = { ...options, idempotencyKey: options.idempotencyKey || newIdempotencyKey() };
    const lost = { ok: false, reason: 'network' } as const;
    if (getState().navigation.isOnline === false) return (await dispatch(queueNote(text, given))) ?? lost;
    const { title, structureWithAi = false, notebookId, idempotencyKey } = given;
    try {
      // If the outbox repeats this request, it must send the same body. Otherwise, the server would reject the key, and
      // the note would be created twice.
      const note = { text, title: title || undefined, structureWithAi, notebookId, idempotencyKey };
      const meeting = await aiNotepadService.createQuickNote(getState().auth.sessionId, note);
      if (meeting?.id == null) throw new AiNotepadApiError('unknown_error', 'create returned no meeting');
      if (stillSignedIn()) dispatch(meetingPushed({ meeting, created: true }));
      return { ok: true, meeting, queued: false };
    } catch (failure) {
      log.error('[thunks.capture/createTypedNote]', failure);
      const reason = createFailureReason(failure);
      if (isRefused(failure) || !stillSignedIn()) return { ok: false, reason };
      const queued = await dispatch(queueNote(text, given));
      if (queued) log.debug('[thunks.capture/createTypedNote]', 'create failed on the wire — queued');
      return queued ?? lost;
    }
  };

export const createQuickNoteAsync =
  (text: string, options: TypedNoteOptions = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!text.trim()) {
      dispatch(quickNoteRejected({ reason: 'empty' }));
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const show = dispatch(createNoteOpener());
    dispatch(quickNoteStarted());
    log.info('[thunks.capture/createQuickNote] submit started', text.length, options.structureWithAi === true);
    const result = await dispatch(createTypedNote(text, options));
    if (!stillSignedIn()) return;
    if (!result.ok) {
      dispatch(quickNoteFailed({ reason: result.reason }));
      return;
    }
    show(result.meeting);
    dispatch(quickNoteCompleted());
    if (options.notebookId != null && !result.queued) await dispatch(loadNotebooksAsync());
  };

/** Creates an empty note and opens it at once. The server receives the note in the background. */
export const createBlankNote =
  ({ notebookId }: { notebookId?: Id | null } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isOnline = getState().navigation.isOnline !== false;
    // Opens the note before storing it. Otherwise, the first letters would be lost, or end up in the previous note.
    const local = localNote(newLocalNoteId(), { notebookId });
    dispatch(meetingUpserted(local));
    // Opens the new note even if it doesn't belong in the current list, for example while the trash is shown.
    const outsideList = !shouldAddToList(getState().aiNotepad.meetings.scope, local);
    dispatch(meetingSelected({ meetingId: local.id, focusNote: true, outsideList }));
    const isStored = await queueLocalNote(getState(), notebookId, { id: String(local.id) });
    if (!stillSignedIn()) return;
    if (isStored) {
      await dispatch(syncOutbox());
      if (!isOnline) return;
      await dispatch(drain());
      if (notebookId != null && stillSignedIn()) await dispatch(loadNotebooksAsync());
      return;
    }
    if (!isOnline) {
      dispatch(meetingRemoved({ meetingId: local.id }));
      showToast('ai_notepad_create_note_offline', 'error');
      return;
    }
    try {
      const note = { text: '', structureWithAi: false, notebookId };
      const meeting = await aiNotepadService.createQuickNote(getState().auth.sessionId, note);
      if (meeting?.id == null) throw new Error('create returned no meeting');
      if (!stillSignedIn()) return;
      // The user may have typed something meanwhile, which could not be saved without the server's ID.
      rememberServerId(local.id, meeting.id);
      moveDraftToServerId(local.id, meeting.id);
      dispatch(meetingIdReconciled({ localId: local.id, serverId: meeting.id, meeting }));
      await dispatch(saveNoteNow(meeting.id));
      if (notebookId != null) await dispatch(loadNotebooksAsync());
    } catch (failure) {
      log.error('[thunks.capture/createBlankNote]', failure);
      if (!stillSignedIn()) return;
      dispatch(meetingRemoved({ meetingId: local.id }));
      showToast('ai_notepad_create_note_failed', 'error');
    }
  };
