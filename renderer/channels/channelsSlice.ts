import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { ChannelRow } from '../server/chatAdapters/records';

/** A link led to a channel that the person isn't in: they are asked whether to join it. */
interface LinkJoin {
  channel: ChannelRow;
  messageId: number | null;
  threadRootId: number | null;
  submitting: boolean;
  error: string | null;
}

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
  linkJoin: null as LinkJoin | null,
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
    linkJoinOpened(state, { payload }: PayloadAction<Omit<LinkJoin, 'submitting' | 'error'>>) {
      state.linkJoin = { ...payload, submitting: false, error: null };
    },
    linkJoinClosed(state) {
      state.linkJoin = null;
    },
    linkJoinStarted({ linkJoin }) {
      if (linkJoin) Object.assign(linkJoin, { submitting: true, error: null });
    },
    linkJoinFailed({ linkJoin }, { payload: error }: PayloadAction<string>) {
      if (linkJoin) Object.assign(linkJoin, { submitting: false, error });
    },
    browseOpened({ browse }) {
      browse.open = true;
    },
    browseClosed({ browse }) {
      browse.open = false;
    },
    ackRefusalSeen(state, { payload }: PayloadAction<string>) {
      state.ackRefusal = payload;
    },
  },
});

export const channelsReducer = slice.reducer;
export const channelsActions = slice.actions;
