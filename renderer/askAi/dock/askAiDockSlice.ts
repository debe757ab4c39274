import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** What a question refers to: a room, a thread in it or a message. */
export interface AskAiDockContext {
  roomId: number;
  threadRootId: number | null;
  messageId: number | null;
}

/** The message that the user wants to ask about. */
export interface PickedMessage extends AskAiDockContext {
  messageId: number;
  authorName: string | null;
}

interface AskAiDockState {
  picked: PickedMessage | null;
  /** The chat, thread or message that the user has removed from the next question. Otherwise null. */
  cleared: AskAiDockContext | null;
}

const initialState: AskAiDockState = { picked: null, cleared: null };

/** Actions that open or close the assistant's panel. They reset what the next question refers to. */
const BEGINNINGS = ['navigation/openAskAiDock', 'navigation/closeAskAiDock', 'navigation/openAskAiPanel'];

const slice = createSlice({
  name: 'askAiDock',
  initialState,
  reducers: {
    messagePicked: (_state, { payload }: PayloadAction<PickedMessage>) => ({ picked: payload, cleared: null }),
    contextCleared(state, { payload }: PayloadAction<AskAiDockContext>) {
      state.cleared = payload;
    },
  },
  extraReducers: (builder) =>
    builder.addMatcher(
      ({ type }) => BEGINNINGS.includes(type),
      () => initialState,
    ),
});

export const askAiDockReducer = slice.reducer;
export const { messagePicked, contextCleared } = slice.actions;
