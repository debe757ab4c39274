/*
 * Tracks the ways of adding a note: uploading a file, pasting text, writing a quick note and
 * dictating. Upload, paste and quick note each have their own slot in `capture`, which goes from
 * idle to busy and then back to idle, or to a rejected or failed phase with a reason. `fileLacked`
 * and `fileFollows` connect an upload with the record of its note.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadDraft } from './aiNotepadState';
import type { CaptureSourceType } from './captureState';
import { patchMeeting, putMeeting, withUploadFailure } from './mergeMeetingRecord';

interface Refusal {
  reason: string;
}

/**
 * Has no reason, source type or note ID, so ending an upload also forgets the note to which it
 * belonged.
 */
const idleUpload = () => ({ phase: 'idle' as const, loaded: 0, total: 0 });

function endUpload({ capture }: NotepadDraft): void {
  capture.upload = idleUpload();
}
function endPaste({ capture }: NotepadDraft): void {
  capture.paste = { phase: 'idle' };
}
function endQuickNote({ capture }: NotepadDraft): void {
  capture.quickNote = { phase: 'idle' };
}

export const captureReducers = {
  uploadStarted(
    { capture }: NotepadDraft,
    {
      payload: { fileSize, sourceType },
    }: PayloadAction<{ fileName: string; fileSize: number; sourceType?: CaptureSourceType }>,
  ) {
    // A new object removes the reason and note ID of an earlier attempt. The total is the file
    // size until the first progress event replaces both numbers.
    capture.upload = { phase: 'uploading', loaded: 0, total: fileSize, ...(sourceType && { sourceType }) };
  },
  uploadProgressUpdated({ capture }: NotepadDraft, { payload }: PayloadAction<{ loaded: number; total: number }>) {
    Object.assign(capture.upload, payload);
  },
  uploadCompleted: endUpload,
  uploadCancelled: endUpload,
  uploadRejected(
    { capture }: NotepadDraft,
    { payload: { reason, sourceType } }: PayloadAction<Refusal & { sourceType?: CaptureSourceType }>,
  ) {
    capture.upload = { ...idleUpload(), phase: 'preflight_rejected', reason, ...(sourceType && { sourceType }) };
  },
  uploadFailed({ capture }: NotepadDraft, { payload: { reason } }: PayloadAction<Refusal>) {
    // Unlike a rejection, which resets the numbers to 0, a failure keeps the progress, source type
    // and note ID.
    Object.assign(capture.upload, { phase: 'failed', reason });
  },
  /**
   * Called when this device can't send the note's file. The note is shown as failed until the user chooses the file
   * again.
   */
  fileLacked(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<{ meetingId: Id }>) {
    const id = String(meetingId);
    // The list holds strings and each ID only once. The ID is added before `withUploadFailure`
    // gets the state, and it is kept even if the note isn't known yet.
    if (!state.lackingFile.includes(id)) state.lackingFile.push(id);
    const known = state.meetings.byId.get(meetingId);
    if (known) putMeeting(state, withUploadFailure(state, known));
  },
  fileFollows(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<{ meetingId: Id }>) {
    state.lackingFile = state.lackingFile.filter((id) => id !== String(meetingId));
    // `uploadStarted` replaces the whole upload object, so it has to run before this, or the note
    // ID would be lost.
    state.capture.upload.meetingId = meetingId;
    patchMeeting(state, meetingId, { status: 'processing' });
  },

  pasteStarted({ capture }: NotepadDraft) {
    capture.paste = { phase: 'submitting' };
  },
  pasteCompleted: endPaste,
  pasteDismissed: endPaste,
  pasteRejected({ capture }: NotepadDraft, { payload: { reason } }: PayloadAction<Refusal>) {
    capture.paste = { phase: 'preflight_rejected', reason };
  },
  pasteFailed({ capture }: NotepadDraft, { payload: { reason } }: PayloadAction<Refusal>) {
    capture.paste = { phase: 'failed', reason };
  },

  quickNoteStarted({ capture }: NotepadDraft) {
    capture.quickNote = { phase: 'submitting' };
  },
  quickNoteCompleted: endQuickNote,
  quickNoteDismissed: endQuickNote,
  quickNoteRejected({ capture }: NotepadDraft, { payload: { reason } }: PayloadAction<Refusal>) {
    capture.quickNote = { phase: 'preflight_rejected', reason };
  },
  quickNoteFailed({ capture }: NotepadDraft, { payload: { reason } }: PayloadAction<Refusal>) {
    capture.quickNote = { phase: 'failed', reason };
  },

  dictationOpened(
    state: NotepadDraft,
    { payload }: PayloadAction<{ autoStart?: boolean; notebookId?: Id | null } | undefined>,
  ) {
    // The payload can be missing. Dictation then opens without starting by itself and without a
    // notebook.
    state.dictation = { open: true, autoStart: Boolean(payload?.autoStart), notebookId: payload?.notebookId ?? null };
  },
  dictationClosed(state: NotepadDraft) {
    state.dictation = { open: false, autoStart: false, notebookId: null };
  },
};
