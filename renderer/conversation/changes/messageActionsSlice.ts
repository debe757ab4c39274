/*
 * Holds the state of the forward dialog together with the keys of running actions, and exports the
 * reducer and the actions that change both.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { type ForwardState, forwardReducers } from '../forward/forwardState';

interface MessageActionsState {
  /** Null when the forward dialog is closed. */
  forward: ForwardState | null;
  /** Keys from `busyKey` for the actions that are now running. */
  busy: string[];
}

const initialState = (): MessageActionsState => ({ forward: null, busy: [] });

const messageActionsSlice = createSlice({
  name: 'messageActions',
  initialState,
  reducers: {
    ...forwardReducers,
    busyStarted({ busy }, { payload: key }: PayloadAction<string>) {
      // Starts aren't counted: a key started twice is stored once, and the first `busyFinished`
      // for it removes it.
      if (!busy.includes(key)) busy.push(key);
    },
    busyFinished(state, { payload: key }: PayloadAction<string>) {
      state.busy = state.busy.filter((other) => other !== key);
    },
  },
});

export const messageActionsReducer = messageActionsSlice.reducer;
export const messageActionsActions = messageActionsSlice.actions;
