import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';

/** The time at which `updateChatByTeamId` last changed each room, in milliseconds. Keyed by room ID. */
const slice = createSlice({
  name: 'lastMsgFullAck',
  initialState: () => Table.empty<number>(),
  reducers: {
    addUpdateLastFullAck: (times, { payload }: PayloadAction<{ id: string | number; time: number }>) =>
      times.with(payload.id, payload.time),
  },
});

export const lastMsgFullAckReducer = slice.reducer;
export const { addUpdateLastFullAck } = slice.actions;
