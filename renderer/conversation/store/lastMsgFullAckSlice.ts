import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';

/** Keyed by room: the time in milliseconds at which all of it was last read. */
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
