/*
 * Keeps one upload queue per chat, with its waiting files, abortable requests and progress
 * figures. `initFileUpload` creates the full record, the update reducers change it while files are
 * sent, and completing or cancelling reduces it to a stopped one. Updates for a chat without a
 * record are ignored.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

type Request = Pick<XMLHttpRequest, 'abort'>;
type QueuedFile = Pick<File, 'name' | 'size'>;

/** The upload queue of a chat. After it has stopped, only `id` and `isUploading` remain. */
export interface FileUpload {
  id: string;
  isUploading: boolean;
  xhrs?: Request[];
  /** Files that have not been uploaded yet, the next one first. */
  files?: QueuedFile[];
  totalUploadCnt?: number;
  /** In bytes, like the other sizes. */
  totalUploadSize?: number;
  currUploadedSize?: number;
  /** Number of the current file, starting at 1. */
  currUploadedCnt?: number;
  totalProgressSize?: number;
  totalUploadPercent?: number;
}

type Named<Fields> = PayloadAction<{ id: string } & Fields>;
type NewUpload = Partial<Pick<FileUpload, 'isUploading' | 'files' | 'totalUploadCnt' | 'totalUploadSize'>>;

/**
 * Takes the bare ID, unlike the reducers with a `Named` payload. Replaces the whole record, or
 * creates a stopped one if there was none.
 */
const stop = (uploads: Record<string, FileUpload>, { payload: id }: PayloadAction<string>) => {
  uploads[id] = { id, isUploading: false };
};

const slice = createSlice({
  name: 'fileUpload',
  initialState: {} as Record<string, FileUpload>,
  reducers: {
    initFileUpload: (uploads, { payload }: Named<NewUpload>) => {
      // The payload is spread last, so given values override the defaults. An earlier queue of the
      // chat is discarded.
      uploads[payload.id] = {
        isUploading: false,
        xhrs: [],
        files: [],
        totalUploadCnt: 0,
        totalUploadSize: 0,
        currUploadedSize: 0,
        currUploadedCnt: 0,
        totalProgressSize: 0,
        totalUploadPercent: 0,
        ...payload,
      };
    },
    updateProgress: (uploads, { payload: { id, totalProgressSize } }: Named<{ totalProgressSize: number }>) => {
      const upload = uploads[id];
      // Changes this number alone. `totalUploadPercent` is not derived from it here and must be
      // set through `updateFileUploadData`.
      if (upload) upload.totalProgressSize = totalProgressSize;
    },
    updateFileUploadData: (uploads, { payload: { id, data } }: Named<{ data: Partial<FileUpload> }>) => {
      const upload = uploads[id];
      if (upload) Object.assign(upload, data);
    },
    removeFirstFile: (uploads, { payload: { id } }: Named<object>) => {
      uploads[id]?.files?.shift();
    },
    addXhrsObj: (uploads, { payload: { id, xhrsObj } }: Named<{ xhrsObj: Request }>) => {
      const upload = uploads[id];
      // A stopped upload has no `xhrs`, so the list may have to be created.
      if (upload) upload.xhrs = [...(upload.xhrs ?? []), xhrsObj];
    },
    completeUpload: stop,
    cancelUploads: stop,
    // Returns a new state instead of changing the draft, so not even stopped records remain.
    cancelAllUploads: () => ({}),
  },
});

export const fileUploadReducer = slice.reducer;
export const fileUploadSliceActions = slice.actions;
export const { initFileUpload, updateProgress, updateFileUploadData, removeFirstFile, addXhrsObj, completeUpload } =
  slice.actions;
