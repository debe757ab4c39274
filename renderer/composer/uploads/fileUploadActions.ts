/*
 * Cancels the file uploads of one chat or of all chats, and gathers the upload actions, reducers
 * and selector for importers. Cancelling first aborts the requests held in the state and then
 * resets that state.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { addXhrsObj, completeUpload, type FileUpload, fileUploadSliceActions as slice } from './fileUploadSlice';

/**
 * Accepts undefined entries and stopped uploads, which have no `xhrs`.
 */
const abortAll = (uploads: readonly (FileUpload | undefined)[]) => {
  for (const upload of uploads) for (const xhr of upload?.xhrs ?? []) xhr.abort();
};

export const cancelUploads =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    try {
      // Must come before the dispatch, which drops the only list of requests that this code can
      // reach.
      abortAll([getState().fileUpload[chatId]]);
      dispatch(slice.cancelUploads(chatId));
    } catch (failure) {
      log.error('[fileupload actions] cancelUploads : ', failure);
    }
  };

export const cancelAllUploads = (): AppThunk => (dispatch, getState) => {
  try {
    abortAll(Object.values(getState().fileUpload));
    dispatch(slice.cancelAllUploads());
  } catch (failure) {
    log.error('[fileupload actions] cancelAllUploads : ', failure);
  }
};

export const fileUploadActions = { cancelUploads, cancelAllUploads, addXhrsObj, completeUpload };

export { chatMediaUploadCleared, chatMediaUploadReducer, selectChatMediaProgress } from './chatMediaUploadSlice';
export { fileUploadReducer } from './fileUploadSlice';
export { cancelChatMediaUploadAsync, uploadChatMediaAsync } from './uploadChatMediaAsync';
