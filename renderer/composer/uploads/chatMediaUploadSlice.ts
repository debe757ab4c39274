/*
 * Tracks media uploads and sums up their progress for the composer that shows them. An upload is
 * started with its files, each file then reports progress until it completes or fails, and the
 * upload is finally marked as finished and cleared. Reports about an unknown upload or file are
 * ignored, so a late one can't bring back a cleared upload. Several uploads can share a
 * `placeKey`, and the selectors combine those that are still running.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RootState } from '../../foundation/store/store';

export type UploadFailReason = 'disabled' | 'too_large' | 'format' | 'network';

export interface MediaUploadItem {
  localId: string;
  fileName: string;
  fileSize: number;
  mimeType: string;
  mediaType: 'gif' | 'image' | 'video' | 'file';
  /** Percentage of the file that was uploaded. */
  progress: number;
  /**
   * `completing` is not set by a reducer of its own. It has to be passed to
   * `chatMediaItemProgress`.
   */
  status: 'queued' | 'uploading' | 'completing' | 'uploaded' | 'failed';
  mediaId?: number;
  processingStatus?: string;
  storageKey?: string;
  url?: string;
  thumbnailUrl?: string;
  widthPx?: number;
  heightPx?: number;
  failReason?: UploadFailReason;
  /** The server's error message. */
  failMessage?: string;
}

interface ChatMediaUpload {
  /** Despite its name, the key of the upload, usually the UUID of the message with the files. */
  chatId: string;
  /** Key of the composer that shows the progress, see `placeKeyOf`. */
  placeKey: string;
  roomId: number | string;
  isUploading: boolean;
  items: MediaUploadItem[];
  /**
   * Anything with an `abort` method can be registered, not just a network request.
   */
  xhrs: Pick<XMLHttpRequest, 'abort'>[];
}

type Uploads = Record<string, ChatMediaUpload>;
type Named<Fields> = PayloadAction<{ chatId: string } & Fields>;

/**
 * Returns the item inside the Immer draft, so the reducers can change it directly. Undefined if
 * the upload or the item is gone.
 */
const findItem = (uploads: Uploads, { chatId, localId }: { chatId: string; localId: string }) =>
  uploads[chatId]?.items.find((item) => item.localId === localId);

const slice = createSlice({
  name: 'chatMediaUpload',
  initialState: {} as Uploads,
  reducers: {
    // Replaces an upload that has the same key, including its items and registered requests.
    // Without a `placeKey`, the upload is shown at the place named by its own key.
    chatMediaUploadStarted: (
      uploads,
      {
        payload: { chatId, placeKey = chatId, roomId, items },
      }: Named<{ placeKey?: string; roomId: number | string; items: readonly MediaUploadItem[] }>,
    ) => {
      // Immer freezes what is put into the state. Without copies, the caller's own items would
      // become read-only.
      const copies = items.map((item) => ({ ...item }));
      uploads[chatId] = { chatId, placeKey, roomId, isUploading: true, items: copies, xhrs: [] };
    },
    chatMediaItemProgress: (
      uploads,
      { payload }: Named<{ localId: string; progress: number; status?: MediaUploadItem['status'] }>,
    ) => {
      const item = findItem(uploads, payload);
      if (!item) return;
      item.progress = payload.progress;
      // A given status wins. Otherwise the first report turns `queued` into `uploading`, while a
      // later state such as `completing` stays as it is.
      item.status = payload.status ?? (item.status === 'queued' ? 'uploading' : item.status);
    },
    chatMediaItemCompleted: (
      uploads,
      {
        payload,
      }: Named<
        { localId: string; mediaId: number } & Partial<
          Pick<MediaUploadItem, 'processingStatus' | 'storageKey' | 'url' | 'thumbnailUrl' | 'widthPx' | 'heightPx'>
        >
      >,
    ) => {
      const item = findItem(uploads, payload);
      if (!item) return;
      // The two keys only locate the item and must not be copied into it.
      const { chatId: _chatId, localId: _localId, ...given } = payload;
      // Leaves out undefined values, which would otherwise overwrite known ones. An item with
      // `widthPx` 640 keeps it if the server reports no width.
      const known = Object.entries(given).filter(([, value]) => value !== undefined);
      Object.assign(item, Object.fromEntries(known), { status: 'uploaded', progress: 100 });
    },
    chatMediaItemFailed: (
      uploads,
      { payload }: Named<{ localId: string; failReason: UploadFailReason; failMessage?: string }>,
    ) => {
      const item = findItem(uploads, payload);
      if (!item) return;
      // `progress` stays where it was, so a file that failed at 30 percent adds 30 to the total.
      item.status = 'failed';
      item.failReason = payload.failReason;
      // Removes the text of an earlier failure, so that it isn't shown with the new reason.
      if (payload.failMessage === undefined) delete item.failMessage;
      else item.failMessage = payload.failMessage;
    },
    chatMediaUploadFinished: (uploads, { payload }: Named<object>) => {
      const upload = uploads[payload.chatId];
      // The items remain readable until the upload is cleared, but the selectors below no longer
      // count them.
      if (upload) upload.isUploading = false;
    },
    chatMediaUploadCleared: (uploads, { payload }: Named<object>) => {
      // Only removes the record. Requests in `xhrs` are not aborted here.
      delete uploads[payload.chatId];
    },
    chatMediaXhrRegistered: (uploads, { payload }: Named<{ xhr: Pick<XMLHttpRequest, 'abort'> }>) => {
      uploads[payload.chatId]?.xhrs.push(payload.xhr);
    },
  },
});

export const chatMediaUploadReducer = slice.reducer;
export const {
  chatMediaUploadStarted,
  chatMediaItemProgress,
  chatMediaItemCompleted,
  chatMediaItemFailed,
  chatMediaUploadFinished,
  chatMediaUploadCleared,
  chatMediaXhrRegistered,
} = slice.actions;

export interface UploadProgress {
  isUploading: boolean;
  totalUploadCnt: number;
  /** Number of the current file, starting at 1. */
  currUploadedCnt: number;
  totalUploadPercent: number;
}

/**
 * Returns a new array on each call. A null or undefined `placeKey` matches no upload.
 */
export const selectUploadsOf = (
  { chatMediaUpload }: RootState,
  placeKey: string | null | undefined,
): ChatMediaUpload[] =>
  Object.values(chatMediaUpload).filter((upload) => upload.placeKey === placeKey && upload.isUploading);

/** Returns a new object each time, so components must compare its fields. */
export function selectChatMediaProgress(state: RootState, placeKey: string | null | undefined): UploadProgress {
  const uploads = selectUploadsOf(state, placeKey);
  const items = uploads.flatMap((upload) => upload.items);
  // Failed files count as handled, so the number of the current file moves past them.
  const handled = items.filter(({ status }) => status === 'uploaded' || status === 'failed').length;
  // Each file has the same weight, whatever its size. With one file uploaded and a second at 45,
  // the sum is 145: the result is file 2 of 2 and 72 percent. The `Math.min` below prevents "3 of
  // 2" once both are handled.
  const percents = items.reduce((sum, { progress }) => sum + progress, 0);
  return {
    isUploading: uploads.length > 0,
    totalUploadCnt: items.length,
    currUploadedCnt: Math.min(items.length, handled + 1),
    totalUploadPercent: items.length > 0 ? Math.floor(percents / items.length) : 0,
  };
}
