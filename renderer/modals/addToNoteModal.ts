import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { MessageNoteSource } from '../aiNotepad/fromChat/messageToNoteContent';

interface AddToNoteState {
  /** The message to add to a note. Null while the dialog is closed. */
  source: MessageNoteSource | null;
}

const slice = createSlice({
  name: 'addToNoteModal',
  initialState: { source: null } as AddToNoteState,
  reducers: {
    opened: (_state, { payload }: PayloadAction<MessageNoteSource>) => ({ source: payload }),
    closed: () => ({ source: null }),
  },
});

export const addToNoteModal = slice.reducer;
export const { opened: openAddToNote, closed: closeAddToNote } = slice.actions;
