import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { UnreadRow } from '../../../server/chatAdapters/records';

/** The newest messages of one conversation with unread ones. */
export interface UnreadsGroup {
  status: 'loading' | 'ready' | 'failed';
  /** Oldest first. */
  rows: UnreadRow[];
  /** The chat's unread count when they were asked for: for another count they are out of date. */
  readFor: number;
  error: string | null;
  firstUnreadId?: number;
}

interface OfChat {
  chatId: string;
  readFor: number;
}

const slice = createSlice({
  name: 'unreadsView',
  initialState: { groups: {} as Record<string, UnreadsGroup> },
  reducers: {
    groupLoadStarted({ groups }, { payload: { chatId, readFor } }: PayloadAction<OfChat>) {
      groups[chatId] = { status: 'loading', rows: groups[chatId]?.rows ?? [], readFor, error: null };
    },
    groupLoaded({ groups }, { payload }: PayloadAction<OfChat & { rows: UnreadRow[]; firstUnreadId?: number | null }>) {
      const { chatId, readFor, rows, firstUnreadId } = payload;
      if ((groups[chatId]?.readFor ?? readFor) !== readFor) return;
      const group: UnreadsGroup = { status: 'ready', rows, readFor, error: null };
      groups[chatId] = firstUnreadId == null ? group : { ...group, firstUnreadId };
    },
    groupLoadFailed({ groups }, { payload }: PayloadAction<OfChat & { error: string | null }>) {
      const group = groups[payload.chatId];
      if (group?.readFor === payload.readFor) Object.assign(group, { status: 'failed', error: payload.error });
    },
    groupForgotten({ groups }, { payload }: PayloadAction<string>) {
      delete groups[payload];
    },
    groupsForgotten(state) {
      state.groups = {};
    },
  },
});

export const unreadsViewReducer = slice.reducer;
export const unreadsViewActions = slice.actions;
