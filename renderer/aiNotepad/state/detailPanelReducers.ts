/*
 * Changes the state of the panels for a note: the selected tab, the transcript drawer, the place
 * to scroll to and the chat with the AI. A chat response is built up in the last message of the
 * list. The start of a stream appends an empty assistant message marked as partial, and text and
 * citations are then added to whichever message is last, so nothing else may be appended until the
 * stream ends. Completion, cancelling and failure all go through one function that removes the
 * mark.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { NotepadDraft } from './aiNotepadState';
import type { AiChatCitation, AiChatMessage, AiChatScope, DetailTab, TranscriptFocus } from './detailState';

/**
 * Called when a response of the AI is complete, was cancelled or has failed. The text that has arrived so far stays
 * visible.
 */
function endAnswer({ aiChat }: NotepadDraft): void {
  aiChat.status = 'idle';
  delete aiChat.error;
  // When there are no messages, at(-1) gives undefined and the delete does nothing.
  delete aiChat.messages.at(-1)?.partial;
}

export const detailPanelReducers = {
  detailTabChanged(state: NotepadDraft, { payload: { tab } }: PayloadAction<{ tab: DetailTab }>) {
    state.detailTab = tab;
  },
  /** The transcript and the AI panel use the same space, so opening one closes the other. */
  transcriptDrawerToggled(state: NotepadDraft, { payload }: PayloadAction<boolean | undefined>) {
    // Without a payload the drawer toggles, while an explicit false closes it, because ?? only
    // replaces null and undefined.
    state.transcriptDrawer.open = payload ?? !state.transcriptDrawer.open;
    if (state.transcriptDrawer.open) state.askAiPanelOpen = false;
  },
  transcriptDrawerQueryChanged({ transcriptDrawer }: NotepadDraft, { payload }: PayloadAction<string>) {
    transcriptDrawer.query = payload;
  },
  askAiPanelToggled(state: NotepadDraft, { payload }: PayloadAction<boolean | undefined>) {
    state.askAiPanelOpen = payload ?? !state.askAiPanelOpen;
    if (state.askAiPanelOpen) state.transcriptDrawer.open = false;
  },
  setSeekTarget(state: NotepadDraft, { payload }: PayloadAction<number | null>) {
    state.seekTarget = payload;
  },
  setActiveTranscriptSegmentId(state: NotepadDraft, { payload }: PayloadAction<string | null>) {
    state.activeTranscriptSegmentId = payload;
  },
  transcriptFocusRequested(state: NotepadDraft, { payload }: PayloadAction<TranscriptFocus>) {
    state.transcriptFocus = payload;
  },
  transcriptFocusCleared(state: NotepadDraft) {
    state.transcriptFocus = null;
  },

  aiChatScopeSet(state: NotepadDraft, { payload }: PayloadAction<AiChatScope>) {
    state.aiChatScope = payload;
  },
  aiChatMessageAdded({ aiChat }: NotepadDraft, { payload: { content } }: PayloadAction<{ content: string }>) {
    aiChat.messages.push({ role: 'user', content });
  },
  /** Removes a question that got no response, because its text is back in the input field. */
  aiChatQuestionReturned({ aiChat }: NotepadDraft, { payload: { content } }: PayloadAction<{ content: string }>) {
    const [question, answer] = aiChat.messages.slice(-2);
    // The pair is removed only while the answer is partial and empty: after 'hi' and '' both go,
    // but once 'H' has arrived they stay. This must run before endAnswer, which clears the partial
    // mark.
    if (question?.content === content && answer?.partial && !answer.content) aiChat.messages.splice(-2);
  },
  aiChatStreamStarted({ aiChat }: NotepadDraft) {
    aiChat.status = 'streaming';
    aiChat.messages.push({ role: 'assistant', content: '', partial: true, citations: [] });
  },
  aiChatDeltaReceived({ aiChat }: NotepadDraft, { payload: { text } }: PayloadAction<{ text: string }>) {
    const answer = aiChat.messages.at(-1);
    if (answer) answer.content += text;
  },
  aiChatCitationReceived({ aiChat }: NotepadDraft, { payload }: PayloadAction<AiChatCitation>) {
    const answer = aiChat.messages.at(-1);
    if (answer) answer.citations = [...(answer.citations ?? []), payload];
  },
  aiChatStreamCompleted: endAnswer,
  aiChatCancelled: endAnswer,
  aiChatStreamFailed(state: NotepadDraft, { payload: { message } }: PayloadAction<{ message: string }>) {
    // endAnswer sets the status to idle and deletes the error, so the failure has to be written
    // after it.
    endAnswer(state);
    Object.assign(state.aiChat, { status: 'error', error: message });
  },
  aiChatCleared(state: NotepadDraft) {
    state.aiChat = { status: 'idle', messages: [] };
  },
  aiChatHistoryLoaded(state: NotepadDraft, { payload: { messages } }: PayloadAction<{ messages: AiChatMessage[] }>) {
    state.aiChat = { status: 'idle', messages };
  },
};
