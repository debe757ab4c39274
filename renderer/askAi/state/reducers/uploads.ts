/*
 * Tracks the files of a question from being queued to becoming an attachment. New files go to the
 * question being edited or, if there is none, to the draft of the current conversation. Later
 * events carry only an upload id, so the owner is searched across all conversations and edits,
 * because the user may have moved on in the meantime. A completed upload leaves one list and its
 * attachment joins the other.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { AskAiAttachment, AskAiUpload } from '../../records/askAiRecords';
import { type AskAiState, conversationKey } from '../askAiState';
import { editOf } from './composer';

/** The uploads and attachments of a question that the user is writing or editing. */
interface Files {
  uploads: AskAiUpload[];
  attachments: AskAiAttachment[];
}

/**
 * Creates missing lists and returns the arrays of the state itself, not copies. Callers rely on
 * this when they push to or splice them.
 */
function filesOf({ pendingUploads, pendingAttachments }: AskAiState, conversation: string): Files {
  pendingUploads[conversation] ??= [];
  pendingAttachments[conversation] ??= [];
  return { uploads: pendingUploads[conversation], attachments: pendingAttachments[conversation] };
}

const currentFiles = (state: AskAiState): Files => editOf(state) ?? filesOf(state, conversationKey(state));

/**
 * Finds the question to which an upload belongs, in any conversation, and returns the question's files. Null if the
 * upload was removed.
 */
function holderOf(state: AskAiState, id: string): Files | null {
  const holds = (uploads: readonly AskAiUpload[] = []) => uploads.some((upload) => upload.id === id);
  const conversation = Object.keys(state.pendingUploads).find((key) => holds(state.pendingUploads[key]));
  if (conversation !== undefined) return filesOf(state, conversation);
  // Reached only if no conversation's draft holds the upload. It then belongs to an edited
  // question or was removed.
  return Object.values(state.questionEdits).find(({ uploads }) => holds(uploads)) ?? null;
}

function setStatus(state: AskAiState, id: string, status: AskAiUpload['status']): void {
  const upload = holderOf(state, id)?.uploads.find((each) => each.id === id);
  if (upload) upload.status = status;
}

function takeOut(state: AskAiState, id: string): Files | null {
  const holder = holderOf(state, id);
  const place = holder?.uploads.findIndex((upload) => upload.id === id) ?? -1;
  // A holder was found because it contains this id, so `place` can be -1 only when `holder` is
  // null and nothing is spliced.
  holder?.uploads.splice(place, 1);
  return holder;
}

/** Returns a number that is larger for files that the user has chosen later. */
const positionOf = ({ previewKey }: AskAiAttachment): number =>
  (previewKey as { position?: number } | undefined)?.position ?? 0;

export const uploadReducers = {
  askAiUploadsQueued(state: AskAiState, { payload }: PayloadAction<AskAiUpload[]>) {
    currentFiles(state).uploads.push(...payload);
  },
  askAiUploadRetrying: (state: AskAiState, { payload }: PayloadAction<string>) =>
    setStatus(state, payload, 'uploading'),
  askAiUploadFailed: (state: AskAiState, { payload }: PayloadAction<string>) => setStatus(state, payload, 'failed'),
  askAiUploadRemoved(state: AskAiState, { payload }: PayloadAction<string>) {
    takeOut(state, payload);
  },
  askAiUploadCompleted(state: AskAiState, { payload }: PayloadAction<{ id: string; attachment: AskAiAttachment }>) {
    // If the user removed the upload before it completed, the holder is null and the attachment is
    // discarded.
    const holder = takeOut(state, payload.id);
    holder?.attachments.push(payload.attachment);
    // Uploads can finish in a different order than they were chosen. If the file at position 2
    // finishes before the one at position 1, sorting restores 1, 2. Files without a position count
    // as 0 and come first.
    holder?.attachments.sort((one, other) => positionOf(one) - positionOf(other));
  },
  askAiAttachmentRemoved(state: AskAiState, { payload }: PayloadAction<{ signedId: string }>) {
    const { attachments } = currentFiles(state);
    const place = attachments.findIndex((each) => each.signed_id === payload.signedId);
    // Without the check, `splice(-1, 1)` would remove the last attachment when the id isn't found.
    if (place >= 0) attachments.splice(place, 1);
  },
  askAiAttachmentsCleared(state: AskAiState) {
    // Empties the existing array in place. Uploads that are still running stay and can add
    // attachments later.
    currentFiles(state).attachments.length = 0;
  },
};
