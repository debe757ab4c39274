import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { DeletedRoomRow } from '../../../server/chatAdapters/records';
import {
  emptyList,
  type FailedPage,
  joinRows,
  type PagedList,
  pageFailed,
  pageLoaded,
  pageStarted,
} from '../shared/pagedList';

export const DELETED_ROOMS_PAGE_SIZE = 25;

export interface DeletedRoomList extends PagedList<DeletedRoomRow> {
  /** Number of the last loaded page. The first page is 1. */
  page: number;
  hasMore: boolean;
  restoringId: number | null;
  /**
   * True when the list has the deleted rooms of the whole company, and false when it has only the user's own. Null
   * while this is unknown.
   */
  admin: boolean | null;
  restoreWindowDays: number | null;
  /**
   * Number of rooms that have left the list since the last page was loaded. `nextPage` needs it, because the following
   * rooms have moved up on the server.
   */
  removedSincePage: number;
}

interface LoadedRooms extends Pick<DeletedRoomList, 'rows' | 'page' | 'hasMore'> {
  more?: boolean;
}

interface EndedRestore {
  id: number;
  removed: boolean;
  error?: string | null;
}

const initialState: DeletedRoomList = {
  ...emptyList,
  rows: [],
  page: 0,
  hasMore: false,
  restoringId: null,
  admin: null,
  restoreWindowDays: null,
  removedSincePage: 0,
};

const idOf = ({ id }: DeletedRoomRow): number => id;

function removeRow(state: DeletedRoomList, id: number): void {
  const at = state.rows.findIndex((row) => row.id === id);
  if (at < 0) return;
  state.rows.splice(at, 1);
  state.removedSincePage += 1;
}

const deletedRoomsSlice = createSlice({
  name: 'deletedRooms',
  initialState,
  reducers: {
    deletedRoomsLoadStarted(state, { payload }: PayloadAction<{ more?: boolean }>) {
      pageStarted(state, payload.more);
    },
    deletedRoomsLoaded(state, { payload }: PayloadAction<LoadedRooms>) {
      const { rows, page, hasMore, more = page > 1 } = payload;
      pageLoaded(state);
      if (!more && state.page > 1) {
        state.rows = joinRows(rows, state.rows, idOf);
        return;
      }
      state.rows = more ? joinRows(state.rows, rows, idOf) : rows;
      state.page = page;
      state.hasMore = hasMore;
      state.removedSincePage = 0;
    },
    deletedRoomsLoadFailed(state, { payload }: PayloadAction<FailedPage>) {
      pageFailed(state, payload);
    },
    deletedRoomsAdminKnown(state, { payload }: PayloadAction<boolean | null>) {
      state.admin = payload;
    },
    deletedRoomsWindowKnown(state, { payload }: PayloadAction<number>) {
      const days = Math.floor(payload);
      if (Number.isFinite(days) && days > 0) state.restoreWindowDays = days;
    },
    restoreStarted(state, { payload: id }: PayloadAction<number>) {
      state.restoringId = id;
      state.error = null;
    },
    restoreFinished(state, { payload: { id, removed, error = null } }: PayloadAction<EndedRestore>) {
      if (state.restoringId === id) state.restoringId = null;
      if (removed) removeRow(state, id);
      state.error = error;
    },
    deletedRoomRestoredElsewhere(state, { payload: id }: PayloadAction<number>) {
      removeRow(state, id);
    },
  },
});

export const deletedRoomsReducer = deletedRoomsSlice.reducer;
export const deletedRoomsActions = deletedRoomsSlice.actions;
