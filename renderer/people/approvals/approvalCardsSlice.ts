/*
 * Keeps what the interface needs to know about approval cards beside the cards themselves, which
 * are stored with their messages. A decision runs through `decideStarted`, possibly
 * `decideRefused`, and then `decideFinished`. The list of busy cards also serves as a lock, since
 * a card found in it is not sent again.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

interface ApprovalCardsState {
  /** IDs of approval cards whose decision is being sent. */
  busy: number[];
  /** The last error message, by card ID. */
  errors: Record<number, string>;
  /** IDs of the chats in which only pending approval cards are shown. */
  waitingOnly: string[];
}

const initialState: ApprovalCardsState = { busy: [], errors: {}, waitingOnly: [] };

const slice = createSlice({
  name: 'approvalCards',
  initialState,
  reducers: {
    decideStarted: (state, { payload: cardId }: PayloadAction<number>) => {
      if (!state.busy.includes(cardId)) state.busy.push(cardId);
      // A new attempt removes the error of the previous one.
      delete state.errors[cardId];
    },
    decideFinished: (state, { payload: cardId }: PayloadAction<number>) => {
      // Leaves the error alone, because a refusal is recorded before this runs and has to stay
      // visible.
      state.busy = state.busy.filter((id) => id !== cardId);
    },
    decideRefused: (state, { payload }: PayloadAction<{ cardId: number; message: string }>) => {
      state.errors[payload.cardId] = payload.message;
    },
    cardErrorCleared: (state, { payload: cardId }: PayloadAction<number>) => {
      delete state.errors[cardId];
    },
    waitingFilterToggled: (state, { payload: chatId }: PayloadAction<string>) => {
      const isOn = state.waitingOnly.includes(chatId);
      // Each chat is switched separately: with ['a'], toggling 'b' gives ['a', 'b'], and toggling
      // 'a' gives [].
      state.waitingOnly = isOn ? state.waitingOnly.filter((id) => id !== chatId) : [...state.waitingOnly, chatId];
    },
  },
});

export const approvalCardsReducer = slice.reducer;
export const { decideStarted, decideFinished, decideRefused, cardErrorCleared, waitingFilterToggled } = slice.actions;
