/*
 * Changes what the user is preparing to send, along with the panel's view and the reading state of
 * each conversation. While a question is being edited, changes to text, quote and agent go to that
 * edit, so the draft underneath stays as it was. Input is stored under `conversationKey`, except
 * dictated words, which name their own conversation. Larger texts are handed over through
 * `seedDraft`, which has to be reset once it was used.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { AskAiAgent, AskAiAttachment, AskAiChatVerb } from '../../records/askAiRecords';
import {
  type AskAiConversationView,
  type AskAiQuote,
  type AskAiReadingPosition,
  type AskAiState,
  conversationKey,
  putLast,
} from '../askAiState';

/** Unsent input that is saved, so that it can be restored after a reload. */
export type SavedUnsentInput = Pick<
  AskAiState,
  'drafts' | 'unsent' | 'pendingAttachments' | 'pendingUploads' | 'unasked'
>;

/**
 * Undefined when no question is being edited in the open conversation. The reducers below use this
 * to choose between the edit and the draft.
 */
export const editOf = (state: AskAiState) => state.questionEdits[conversationKey(state)];

/**
 * Creates the view on first use and stores it before returning it, so that changes to the returned
 * object end up in the state.
 */
function viewOf(state: AskAiState): AskAiConversationView {
  const key = conversationKey(state);
  const view = state.conversationViews[key] ?? { expandedSources: [] };
  state.conversationViews[key] = view;
  return view;
}

export const composerReducers = {
  askAiDraftSeeded(state: AskAiState, { payload }: PayloadAction<{ draft: string }>) {
    state.seedDraft = payload.draft;
  },
  askAiSeedDraftConsumed(state: AskAiState) {
    state.seedDraft = null;
  },
  // Both values are set together: the question goes to the question field as a seed, and the task
  // waits until the question is sent or changed.
  askAiChatVerbHeld(state: AskAiState, { payload }: PayloadAction<{ question: string; chatVerb: AskAiChatVerb }>) {
    state.seedDraft = payload.question;
    state.heldChatVerb = payload;
  },
  askAiHeldChatVerbSent(state: AskAiState) {
    state.heldChatVerb = null;
  },
  askAiDraftChanged(state: AskAiState, { payload: { draft } }: PayloadAction<{ draft: string }>) {
    const edit = editOf(state);
    if (edit) {
      edit.draft = draft;
      return;
    }
    // An empty draft has no entry, so clearing the field leaves no '' behind under the
    // conversation's key.
    if (draft) state.drafts[conversationKey(state)] = draft;
    else delete state.drafts[conversationKey(state)];
    // The task fits only the exact question it was held with. For 'Q', the draft 'Q' keeps it and
    // 'Q!' drops it. Typing in an edit returns earlier and leaves it alone.
    if (state.heldChatVerb?.question !== draft) state.heldChatVerb = null;
  },
  /** Restores the input that was saved before a reload. Text that the user has typed since then takes precedence. */
  askAiDraftsRestored(state: AskAiState, { payload }: PayloadAction<SavedUnsentInput>) {
    // Precedence applies to whole entries. Saved `{ c1: 'a', c2: 'b' }` and current `{ c1: 'x' }`
    // give `{ c1: 'x', c2: 'b' }`.
    state.drafts = { ...payload.drafts, ...state.drafts };
    state.unsent = { ...payload.unsent, ...state.unsent };
    state.pendingAttachments = { ...payload.pendingAttachments, ...state.pendingAttachments };
    state.pendingUploads = { ...payload.pendingUploads, ...state.pendingUploads };
    // An empty string also counts as a current new chat, so only null is replaced.
    state.unasked ??= payload.unasked;
  },
  /**
   * Adds dictated words to the draft of the conversation in which the user dictated them, even if another one is open
   * by now.
   */
  askAiWordsDictated(
    state: AskAiState,
    { payload: { conversation, words } }: PayloadAction<{ conversation: string; words: string }>,
  ) {
    // An empty `conversation` means a new chat without an ID. If it has become `c7` since then,
    // the words go there, otherwise to the empty key.
    const place = conversation || state.newChatBecame || '';
    const draft = state.drafts[place];
    state.drafts[place] = draft ? `${draft.trimEnd()} ${words}` : words;
  },
  askAiQuoteChanged(state: AskAiState, { payload }: PayloadAction<AskAiQuote | null>) {
    const edit = editOf(state);
    // An edit must catch the null case too, or removing its quote would delete the quote of the
    // draft.
    if (edit && payload) edit.quote = payload;
    else if (edit) delete edit.quote;
    else if (payload) state.draftQuotes[conversationKey(state)] = payload;
    else delete state.draftQuotes[conversationKey(state)];
  },
  askAiComposerAgentSet(state: AskAiState, { payload }: PayloadAction<AskAiAgent | null>) {
    const edit = editOf(state);
    if (edit) edit.agent = payload;
    else state.composerAgent = payload;
  },
  askAiQuestionEditStarted(
    state: AskAiState,
    { payload }: PayloadAction<{ content: string; attachments?: AskAiAttachment[]; chatVerb?: AskAiChatVerb }>,
  ) {
    const isUploading = state.pendingUploads[conversationKey(state)]?.some(({ status }) => status === 'uploading');
    // A second start would overwrite what the user has already changed in the open edit. Running
    // uploads of the draft block the edit as well.
    if (state.status === 'streaming' || isUploading || editOf(state)) return;
    const { content, attachments = [], chatVerb } = payload;
    state.questionEdits[conversationKey(state)] = {
      draft: content,
      attachments: [...attachments],
      uploads: [],
      agent: null,
      ...(chatVerb && { chatVerb, chatVerbFor: content }),
    };
    state.view = { kind: 'chat' };
    state.composerFocusTick += 1;
  },
  askAiQuestionEditEnded(state: AskAiState) {
    // The draft was not touched during the edit, so it appears in the question field again.
    delete state.questionEdits[conversationKey(state)];
    state.composerFocusTick += 1;
  },
  askAiComposerFocusRequested(state: AskAiState) {
    // Opens the conversation, because the other views of the panel, such as the history, have no question field.
    state.view = { kind: 'chat' };
    state.composerFocusTick += 1;
  },

  askAiViewSet(state: AskAiState, { payload }: PayloadAction<AskAiState['view']>) {
    state.view = payload;
  },
  askAiReadingPositionSaved(state: AskAiState, { payload }: PayloadAction<AskAiReadingPosition>) {
    // Without messages there is no position worth keeping, and no view is created.
    if (state.messages.length > 0) viewOf(state).position = payload;
  },
  askAiSourcesExpanded(state: AskAiState, { payload }: PayloadAction<{ key: string; expanded: boolean }>) {
    const view = viewOf(state);
    view.expandedSources = putLast(view.expandedSources, payload.key, payload.expanded);
  },
};
