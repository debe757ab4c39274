/*
 * Reads the `askAi` slice of the store. Plain values come straight from the slice, while the
 * draft, quote, files and agent first depend on whether a question is being edited in the open
 * conversation. Values kept per conversation are looked up with `conversationKey`, so a
 * conversation without an ID uses the empty key.
 */
import type { RootState } from '../../foundation/store/store';
import type { AskAiAttachment, AskAiUpload } from '../records/askAiRecords';
import { type AskAiState, conversationKey } from './askAiState';

/**
 * Builds a selector for one top-level property. It returns the stored value itself, not a copy, so
 * its result stays identical until a reducer changes that property.
 */
const field =
  <Name extends keyof AskAiState>(name: Name) =>
  ({ askAi }: RootState): AskAiState[Name] =>
    askAi[name];

export const selectAskAiComposerFocusTick = field('composerFocusTick');
export const selectAskAiSeedDraft = field('seedDraft');
export const selectAskAiConversationId = field('conversationId');
export const selectAskAiStatus = field('status');
export const selectAskAiMessages = field('messages');
export const selectAskAiTranscriptStatus = field('transcriptStatus');
export const selectAskAiStatusText = field('statusText');
export const selectAskAiError = field('error');
export const selectAskAiLatestRequestTick = field('latestRequestTick');
export const selectAskAiThreadSearch = field('threadSearch');
export const selectAskAiView = field('view');
export const selectAskAiThreads = field('threads');
export const selectAskAiAgents = field('agents');
export const selectAskAiPinnedAgent = field('pinnedAgent');
export const selectAskAiHelpAgents = field('helpAgents');
export const selectAskAiLinks = field('links');
export const selectAskAiVoiceEnabled = field('voiceEnabled');
export const selectAskAiClearEnabled = field('clearEnabled');
export const selectAskAiEscalationEnabled = field('escalationEnabled');

/**
 * Returns the earlier question that the user is editing. The question field then shows this question instead of the
 * draft.
 */
export const selectAskAiQuestionEdit = ({ askAi }: RootState) => askAi.questionEdits[conversationKey(askAi)];

/**
 * An edit with an empty text still wins, because `??` skips only null and undefined. With an edit
 * draft of '' and a stored draft of 'Hi', the result is ''.
 */
export const selectAskAiDraft = (state: RootState): string =>
  selectAskAiQuestionEdit(state)?.draft ?? state.askAi.drafts[conversationKey(state.askAi)] ?? '';

/**
 * Checks for the edit itself instead of using `??`. An edit without a quote must give undefined
 * and not the quote of the hidden draft.
 */
export function selectAskAiQuote(state: RootState) {
  const edit = selectAskAiQuestionEdit(state);
  return edit ? edit.quote : state.askAi.draftQuotes[conversationKey(state.askAi)];
}

export const selectAskAiConversationView = ({ askAi }: RootState) => askAi.conversationViews[conversationKey(askAi)];

/**
 * Shared empty lists. A new `[]` in each call would look like a change to subscribers that compare
 * by reference.
 */
const NO_ATTACHMENTS: readonly AskAiAttachment[] = [];
const NO_UPLOADS: readonly AskAiUpload[] = [];

/**
 * An edit without files has an empty list, which is not nullish, so the files of the draft stay
 * hidden during the edit.
 */
export const selectAskAiAttachments = (state: RootState): readonly AskAiAttachment[] =>
  selectAskAiQuestionEdit(state)?.attachments ??
  state.askAi.pendingAttachments[conversationKey(state.askAi)] ??
  NO_ATTACHMENTS;
export const selectAskAiUploads = (state: RootState): readonly AskAiUpload[] =>
  selectAskAiQuestionEdit(state)?.uploads ?? state.askAi.pendingUploads[conversationKey(state.askAi)] ?? NO_UPLOADS;
export const selectAskAiUploading = (state: RootState): boolean =>
  selectAskAiUploads(state).some(({ status }) => status === 'uploading');

/**
 * Null is a real choice in an edit, and a new edit starts with it. It must not fall back to
 * `composerAgent`.
 */
export function selectAskAiComposerAgent(state: RootState) {
  const edit = selectAskAiQuestionEdit(state);
  return edit ? edit.agent : state.askAi.composerAgent;
}

/**
 * A running answer takes precedence over unread ones: while streaming with two unread
 * conversations, the badge is 'working'.
 */
export function selectAskAiRailBadge({ askAi }: RootState): 'working' | 'ready' | 'idle' {
  if (askAi.status === 'streaming') return 'working';
  return askAi.unreadConversationIds.length > 0 ? 'ready' : 'idle';
}
