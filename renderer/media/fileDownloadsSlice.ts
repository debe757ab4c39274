import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

type Id = string | number;

interface FileDownloadsState {
  /**
   * Progress of the running downloads in percent, by message ID and file ID. For a download from the image or PDF
   * viewer, the file ID takes the place of the message ID.
   */
  byMessage: Record<string, Record<string, number>>;
}

const initialState: FileDownloadsState = { byMessage: {} };

const slice = createSlice({
  name: 'fileDownloads',
  initialState,
  reducers: {
    fileDownloadProgress: (
      { byMessage },
      { payload }: PayloadAction<{ id?: Id | null; fileId?: Id | null; percent?: unknown }>,
    ) => {
      const { id, fileId, percent } = payload;
      if (id == null || fileId == null || fileId === '') return;
      const files = byMessage[id] ?? {};
      const value = Number(percent);
      if (Number.isFinite(value) && value > 0) {
        byMessage[id] = { ...files, [fileId]: value };
        return;
      }
      delete files[fileId];
      if (Object.keys(files).length === 0) delete byMessage[id];
    },
  },
});

export const fileDownloadsReducer = slice.reducer;
export const { fileDownloadProgress } = slice.actions;
