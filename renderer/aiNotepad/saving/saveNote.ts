import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteSaveFailed, noteSaveQueued, noteSaveStarted, recordingDraftKept } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { drain } from '../outbox/drain';
import { LOOK_AGAIN_MS } from '../outbox/lookAgain';
import { syncOutbox } from '../outbox/outboxMirror';
import { sendNoteTexts } from '../outbox/sendNoteTexts';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { changeKeptRecording } from '../recording/keptRecordings';
import { aiNotepadService } from '../service/aiNotepadService';
import { type HandedEntry, takeBack } from './growingEntries';
import { forgetHandedOver, handOverNote, isRecordedNote, keepTyped, markTried } from './keepDrafts';

const SAVE_AFTER_MS = 2000;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

function stopTimer(id: Id): void {
  clearTimeout(timers.get(String(id)));
  timers.delete(String(id));
}

/** The last text of each note that this device could not keep. */
const unkept = new Map<string, Promise<boolean>>();

atSessionEnd(() => {
  for (const id of [...timers.keys()]) stopTimer(id);
  unkept.clear();
});

/** Nothing could write the text down on this device: it goes straight to the server, or the person is told. */
const sendUnkept =
  (
    meetingId: Id,
    entry: Extract<HandedEntry, { kind: 'note_save' }>,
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
      takeBack(String(meetingId), entry);
      forgetHandedOver(meetingId, html);
      dispatch(noteSaveFailed({ meetingId, error: (failure as Error)?.message || 'save_failed', revertTo }));
      return false;
    }
  };

/** Saves what stands in a note's editor. True when the server has it, or this device keeps it until then. */
export const saveNoteNow =
  (given: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    for (const id of [given, meetingId]) stopTimer(id);
    const editor = getState().aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (!editor || editor.draft === null) return false;
    if (isRecordedNote(meetingId)) {
      if (!editor.dirty) return false;
      changeKeptRecording(meetingId, { html: editor.draft });
      dispatch(recordingDraftKept({ meetingId }));
      return true;
    }
    const stillSignedIn = whileSignedIn(getState);
    const isOnline = getState().navigation.isOnline !== false;
    const isReachable = isOnline && !isLocalNoteId(meetingId);
    // The next text builds on the one before only if that one gets to the server.
    const before = unkept.get(String(meetingId));
    if (before) await before;
    const entry = await dispatch(handOverNote(meetingId));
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
    // The text got no further than this device.
    if (getState().aiNotepad.noteEditorByMeeting[String(id)]?.status === 'saving')
      dispatch(noteSaveQueued({ meetingId: id }));
    return true;
  };

/** For an editor that closes. */
export const saveNote =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await dispatch(saveNoteNow(meetingId));
  };

/** For every change of the text: it is sent once typing stops. */
export const saveNoteSoon =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    stopTimer(meetingId);
    const save = () => void dispatch(saveNoteNow(meetingId));
    timers.set(String(meetingId), setTimeout(save, SAVE_AFTER_MS));
  };

/**
 * Sends the text of a note while its page ends, where that can harm nobody's words. Nothing can be read before, so it must
 * have been read a moment ago: whoever has written since looks again, and lays their words in once more. False when it was
 * not sent. In every case the text is kept on this device, and the next page looks whether the server has it.
 */
export const flushNoteOnUnload =
  (given: Id): AppThunk<boolean> =>
  (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    dispatch(keepTyped());
    const { aiNotepad, auth, navigation } = getState();
    const editor = aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (navigation.isOnline === false || isLocalNoteId(meetingId) || isRecordedNote(meetingId)) return false;
    if (!editor?.dirty || editor.draft === null || editor.status === 'saving') return false;
    const isWaiting = aiNotepad.outbox.entries.some((entry) => String(entry.meetingId) === String(meetingId));
    const savedAt = Date.parse(editor.savedAt ?? '');
    const changedAt = Date.parse(selectMeetingById(getState(), meetingId)?.updated_at ?? '');
    if (isWaiting || !isWithin(LOOK_AGAIN_MS, savedAt) || changedAt > savedAt) return false;
    stopTimer(meetingId);
    markTried(meetingId);
    return aiNotepadService.saveMeetingNotesOnUnload(auth.sessionId, meetingId, editor.draft);
  };
