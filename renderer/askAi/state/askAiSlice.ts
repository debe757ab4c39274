import { createSlice } from '@reduxjs/toolkit';
import { initialAskAiState } from './askAiState';
import { composerReducers } from './reducers/composer';
import { libraryReducers } from './reducers/library';
import { savedAnswerReducers } from './reducers/savedAnswers';
import { settingsReducers } from './reducers/settings';
import { threadReducers } from './reducers/threads';
import { transcriptReducers } from './reducers/transcript';
import { uploadReducers } from './reducers/uploads';

const slice = createSlice({
  name: 'askAi',
  initialState: initialAskAiState,
  reducers: {
    ...settingsReducers,
    ...transcriptReducers,
    ...composerReducers,
    ...threadReducers,
    ...libraryReducers,
    ...uploadReducers,
    ...savedAnswerReducers,
  },
  extraReducers: (builder) =>
    builder.addCase('navigation/selectChat', (state) => {
      // The assistant's task, such as a summary, was meant for the chat that the user has just left, so it is dropped.
      state.heldChatVerb = null;
    }),
});

export const askAiReducer = slice.reducer;
export const askAiActions = slice.actions;
