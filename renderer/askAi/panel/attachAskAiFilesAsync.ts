/*
 * Puts the files that the user attaches in the store as uploads and sends them in parallel, or
 * sends one again after it failed. Both thunks update the store first and then pass only the id to
 * `uploadAskAiAttachmentAsync`. Neither starts anything while an answer is being written.
 */
import { selectSessionId } from '../../auth/authSelectors';
import type { AppThunk } from '../../foundation/store/store';
import { checkAskAiAttachment, rememberAttachmentFile, uploadAskAiAttachmentAsync } from '../loaders/attachments';
import type { AskAiUpload } from '../records/askAiRecords';
import { selectAskAiAttachments, selectAskAiUploads } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';

export const MOST_ATTACHMENTS = 3;

export const attachAskAiFilesAsync =
  (files: readonly File[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    if (!selectSessionId(state) || state.askAi.status === 'streaming') return;
    // Uploads take up room too, not only finished attachments: with 1 attachment and 1 upload, 3 -
    // 1 - 1 leaves room for 1 file.
    const room = MOST_ATTACHMENTS - selectAskAiAttachments(state).length - selectAskAiUploads(state).length;
    // Rejected files are dropped before the cut, so they take no room. A negative room must become
    // 0, because `slice(0, -1)` would keep all files but the last.
    const taken = files.filter((file) => !checkAskAiAttachment(file)).slice(0, Math.max(0, room));
    const uploads = taken.map((file, index): AskAiUpload => {
      const id = crypto.randomUUID();
      // The attachments are sorted by `position`, because uploads can end in another order. The time is used so that
      // later files follow those that were attached before a restart.
      const fileKey = { id, position: Date.now() + index };
      rememberAttachmentFile(fileKey, file);
      return { id, fileKey, filename: file.name, status: 'uploading' };
    });
    if (uploads.length === 0) return;
    dispatch(askAiActions.askAiUploadsQueued(uploads));
    await Promise.all(uploads.map(({ id }) => dispatch(uploadAskAiAttachmentAsync(id))));
  };

export const retryAskAiUploadAsync =
  (id: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const upload = selectAskAiUploads(getState()).find((each) => each.id === id);
    if (upload?.status !== 'failed' || getState().askAi.status === 'streaming') return;
    dispatch(askAiActions.askAiUploadRetrying(id));
    await dispatch(uploadAskAiAttachmentAsync(id));
  };
