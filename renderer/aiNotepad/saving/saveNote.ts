import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteSaveFailed, noteSaveQueued, noteSaveStarted, recordingDraftKept } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { drain, whenDrained } from '../outbox/drain';
import { syncOutbox } from '../outbox/outboxMirror';
import { RECHECK_MS } from '../outbox/recheckDelay';
import { sendNoteTexts } from '../outbox/sendNoteTexts';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { updateSavedRecording } from '../recording/savedRecordings';
import { aiNotepadService } from '../service/aiNotepadService';
import { type PendingEntry, restoreActiveEntry } from './activeEntries';
import {
  clearTextBeingSent,
  isRecordedNote,
  markTried,
  saveTypedNotes,
  takeUnsentNote,
  textBeingSent,
} from './startSavingNoteDrafts';

const SAVE_AFTER_MS = 2000;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

function stopTimer(id: Id): void {
  clearTimeout(timers.get(String(id)));
  timers.delete(String(id));
}

/** The last request with text that this device couldn't store, keyed by note ID. It may already have finished. */
const unkept = new Map<string, Promise<boolean>>();

atSessionEnd(() => {
  for (const id of [...timers.keys()]) stopTimer(id);
  unkept.clear();
});

/**
 * Sends a text directly to the server, because this device couldn't store it. If that fails too, the user sees an
 * error.
 */
const sendUnkept =
  (
    meetingId: Id,
    entry: Extract<PendingEntry, { kind: 'note_save' }>,
    isReachable: boolean,
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { base: revertTo, html } = entry.payload;
    try {
      if (!isReachable) throw new Error(isLocalNoteId(meetingId) ? 'unsynced note' : 'offline');
      await dispatch(sendNoteTexts(getState().auth.sessionId, meetingId, [entry]));
      return true;
    } catch (failure) {
      log.error('[aiNotepad/saveNoteNow]', failure);
      if (!stillSignedIn()) return false;
      restoreActiveEntry(String(meetingId), entry);
      clearTextBeingSent(meetingId, html);
      dispatch(noteSaveFailed({ meetingId, error: (failure as Error)?.message || 'save_failed', revertTo }));
      return false;
    }
  };

/**
 * Saves the text of a note's editor. Returns true when the server has it, or when this device keeps it until it can be
 * sent. Returns false after a failure, and when there was nothing new to save.
 */
export const saveNoteNow =
  (given: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    for (const id of [given, meetingId]) stopTimer(id);
    // The server has just created this note, and the app is still moving the text to the new ID.
    if (meetingId !== given && getState().aiNotepad.noteEditorByMeeting[String(given)]) await whenDrained();
    const editor = getState().aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (!editor || editor.draft === null) return false;
    if (isRecordedNote(meetingId)) {
      if (!editor.dirty) return false;
      updateSavedRecording(meetingId, { html: editor.draft });
      dispatch(recordingDraftKept({ meetingId }));
      return true;
    }
    const stillSignedIn = whileSignedIn(getState);
    const isOnline = getState().navigation.isOnline !== false;
    const isReachable = isOnline && !isLocalNoteId(meetingId);
    // An earlier text that this device couldn't store must be sent first, because the new text builds on it.
    const before = unkept.get(String(meetingId));
    if (before) await before;
    const entry = await dispatch(takeUnsentNote(meetingId));
    if (entry?.kind !== 'note_save' || !stillSignedIn()) return false;
    if (entry.seq === undefined) {
      const sending = dispatch(sendUnkept(meetingId, entry, isReachable));
      unkept.set(String(meetingId), sending);
      return sending;
    }
    dispatch(isReachable ? noteSaveStarted({ meetingId }) : noteSaveQueued({ meetingId }));
    await dispatch(syncOutbox());
    if (isOnline) await dispatch(drain());
    if (!stillSignedIn()) return true;
    const id = resolveServerMeetingId(meetingId);
    // Newer text is being sent, so the status stays "saving". The user would otherwise read that they are offline.
    const beingSent = textBeingSent(id);
    if (beingSent !== undefined && beingSent !== entry.payload.html) return true;
    // The text hasn't reached the server, but it is stored on this device, so the status isn't "saving" any more.
    if (getState().aiNotepad.noteEditorByMeeting[String(id)]?.status === 'saving')
      dispatch(noteSaveQueued({ meetingId: id }));
    return true;
  };

/** Called when the editor of a note closes. */
export const saveNote =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await dispatch(saveNoteNow(meetingId));
  };

/** Called whenever the user changes the text of a note. Saves the text once they stop typing. */
export const saveNoteSoon =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    stopTimer(meetingId);
    const save = () => void dispatch(saveNoteNow(meetingId));
    timers.set(String(meetingId), setTimeout(save, SAVE_AFTER_MS));
  };

/**
 * Sends the text of a note while the page is closing, if the server has saved the user's text within the last three
 * seconds. Later, the text could overwrite a colleague's changes. In any case, this device keeps it until the server
 * has it. Returns false if nothing was sent.
 */
export const flushNoteOnUnload =
  (given: Id): AppThunk<boolean> =>
  (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    dispatch(saveTypedNotes());
    const { aiNotepad, auth, navigation } = getState();
    const editor = aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (navigation.isOnline === false || isLocalNoteId(meetingId) || isRecordedNote(meetingId)) return false;
    if (!editor?.dirty || editor.draft === null || editor.status === 'saving') return false;
    const isWaiting = aiNotepad.outbox.entries.some((entry) => String(entry.meetingId) === String(meetingId));
    const savedAt = Date.parse(editor.savedAt ?? '');
    const changedAt = Date.parse(selectMeetingById(getState(), meetingId)?.updated_at ?? '');
    if (isWaiting || !isWithin(RECHECK_MS, savedAt) || changedAt > savedAt) return false;
    stopTimer(meetingId);
    markTried(meetingId);
    return aiNotepadService.saveMeetingNotesOnUnload(auth.sessionId, meetingId, editor.draft);
  };
