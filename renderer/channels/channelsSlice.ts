import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** How far the person's rooms have been read. */
interface RoomListState {
  nextPage: number | null;
  totalPages: number | null;
  /** The pages after the first are being read. */
  loading: boolean;
  /** How many readings of the first page are under way. */
  firstPageReads: number;
  firstPageRead: boolean;
  /** The server's words when the first page could not be read; empty when it gave none. */
  firstPageError: string | null;
}

const initialState = {
  roomList: {
    nextPage: null,
    totalPages: null,
    loading: false,
    firstPageReads: 0,
    firstPageRead: false,
    firstPageError: null,
  } as RoomListState,
  browse: { open: false },
  /** The server's words when it last refused to have a message of a channel confirmed by its readers. */
  ackRefusal: null as string | null,
};

const slice = createSlice({
  name: 'channels',
  initialState,
  reducers: {
    roomListFirstPageStarted({ roomList }) {
      roomList.firstPageReads += 1;
      roomList.firstPageError = null;
    },
    roomListFirstPageFailed({ roomList }, { payload }: PayloadAction<string | null>) {
      roomList.firstPageError = payload ?? '';
    },
    roomListFirstPageSettled({ roomList }, { payload }: PayloadAction<{ read: boolean }>) {
      roomList.firstPageReads = Math.max(roomList.firstPageReads - 1, 0);
      if (payload.read) roomList.firstPageRead = true;
    },
    roomListPaged({ roomList }, { payload }: PayloadAction<{ page: number; totalPages: number | null }>) {
      const { page, totalPages } = payload;
      roomList.totalPages = totalPages;
      roomList.nextPage = totalPages !== null && page < totalPages ? page + 1 : null;
    },
    roomListLoading({ roomList }, { payload }: PayloadAction<boolean>) {
      roomList.loading = payload;
    },
    ackRefusalSeen(state, { payload }: PayloadAction<string>) {
      state.ackRefusal = payload;
    },
  },
});

export const channelsReducer = slice.reducer;
export const channelsActions = slice.actions;
