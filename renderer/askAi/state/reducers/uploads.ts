import type { PayloadAction } from '@reduxjs/toolkit';
import type { AskAiAttachment, AskAiUpload } from '../../records/askAiRecords';
import type { AskAiState } from '../askAiState';
import { editOf } from './composer';

/** Uploads and the attachments that they become, of the next question or of one that is asked again. */
interface Files {
  uploads: AskAiUpload[];
  attachments: AskAiAttachment[];
}

/** Whom an upload belongs to, wherever the person is by now. Null once nobody wants it. */
function holderOf(state: AskAiState, id: string): Files | null {
  const holds = (uploads: readonly AskAiUpload[]) => uploads.some((upload) => upload.id === id);
  if (holds(state.pendingUploads)) return { uploads: state.pendingUploads, attachments: state.pendingAttachments };
  return Object.values(state.questionEdits).find(({ uploads }) => holds(uploads)) ?? null;
}

function setStatus(state: AskAiState, id: string, status: AskAiUpload['status']): void {
  const upload = holderOf(state, id)?.uploads.find((each) => each.id === id);
  if (upload) upload.status = status;
}

function takeOut(state: AskAiState, id: string): Files | null {
  const holder = holderOf(state, id);
  const place = holder?.uploads.findIndex((upload) => upload.id === id) ?? -1;
  holder?.uploads.splice(place, 1);
  return holder;
}

export const uploadReducers = {
  askAiUploadsQueued(state: AskAiState, { payload }: PayloadAction<AskAiUpload[]>) {
    (editOf(state)?.uploads ?? state.pendingUploads).push(...payload);
  },
  askAiUploadRetrying: (state: AskAiState, { payload }: PayloadAction<string>) =>
    setStatus(state, payload, 'uploading'),
  askAiUploadFailed: (state: AskAiState, { payload }: PayloadAction<string>) => setStatus(state, payload, 'failed'),
  askAiUploadRemoved(state: AskAiState, { payload }: PayloadAction<string>) {
    takeOut(state, payload);
  },
  askAiUploadCompleted(state: AskAiState, { payload }: PayloadAction<{ id: string; attachment: AskAiAttachment }>) {
    takeOut(state, payload.id)?.attachments.push(payload.attachment);
  },
  askAiAttachmentRemoved(state: AskAiState, { payload }: PayloadAction<{ signedId: string }>) {
    const holder = editOf(state);
    const without = (files: AskAiAttachment[]) => files.filter((each) => each.signed_id !== payload.signedId);
    if (holder) holder.attachments = without(holder.attachments);
    else state.pendingAttachments = without(state.pendingAttachments);
  },
  askAiAttachmentsCleared(state: AskAiState) {
    const holder = editOf(state);
    if (holder) holder.attachments = [];
    else state.pendingAttachments = [];
  },
};
