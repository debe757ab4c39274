import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { type ForwardState, forwardReducers } from '../forward/forwardState';

interface MessageActionsState {
  /** The open dialog. */
  forward: ForwardState | null;
  /** The actions that run on single messages, by `busyKey`. */
  busy: string[];
}

const initialState = (): MessageActionsState => ({ forward: null, busy: [] });

const messageActionsSlice = createSlice({
  name: 'messageActions',
  initialState,
  reducers: {
    ...forwardReducers,
    busyStarted({ busy }, { payload: key }: PayloadAction<string>) {
      if (!busy.includes(key)) busy.push(key);
    },
    busyFinished(state, { payload: key }: PayloadAction<string>) {
      state.busy = state.busy.filter((other) => other !== key);
    },
  },
});

export const messageActionsReducer = messageActionsSlice.reducer;
export const messageActionsActions = messageActionsSlice.actions;
