/*
 * Copies a loaded settings payload into the Ask AI state, in one reducer that changes the given
 * state directly. Missing fields follow two policies: some fall back to a fixed value at each
 * load, others keep what the state already holds. At the end the state is marked as hydrated, and
 * the payload's conversation may become the current one.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { AskAiLinks } from '../../records/askAiRecords';
import { type AskAiComposerCapabilities, type AskAiState, adoptConversationId } from '../askAiState';

const DEFAULT_CAPABILITIES: AskAiComposerCapabilities = {
  modes: ['rewrite', 'professional', 'friendly', 'shorten'],
  formats: [],
  context_scopes: [],
};

export interface AskAiLoadedSettings {
  available: boolean;
  conversationId?: string | null;
  composerAssistEnabled: boolean;
  composerCapabilities?: AskAiComposerCapabilities;
  replyContextScopes?: string[];
  summariesEnabled: boolean;
  unreadDigestEnabled: boolean;
  retrievalEnabled: boolean;
  chatAgentEnabled?: boolean;
  smartRepliesEnabled: boolean;
  links?: AskAiLinks;
  voiceEnabled?: boolean;
  savedAnswersEnabled?: boolean;
  saveAnswersEnabled?: boolean;
  clearEnabled?: boolean;
  escalationEnabled?: boolean;
}

export const settingsReducers = {
  askAiSettingsLoaded(state: AskAiState, { payload }: PayloadAction<AskAiLoadedSettings>) {
    const { savedAnswers } = state;
    state.available = payload.available;
    // Comparing with `true` turns a missing value into `false`. A later payload without
    // `chatAgentEnabled` therefore switches the chat agent off.
    state.composerAssistEnabled = payload.composerAssistEnabled === true;
    state.summariesEnabled = payload.summariesEnabled === true;
    state.unreadDigestEnabled = payload.unreadDigestEnabled === true;
    state.retrievalEnabled = payload.retrievalEnabled === true;
    state.chatAgentEnabled = payload.chatAgentEnabled === true;
    state.smartRepliesEnabled = payload.smartRepliesEnabled === true;
    state.composerCapabilities = payload.composerCapabilities ?? DEFAULT_CAPABILITIES;
    state.replyContextScopes = payload.replyContextScopes ?? ['room'];
    // From here on, a missing value keeps the earlier one, but an explicit `false` still
    // overwrites it. If `clearEnabled` is `true` in the state, a payload with `false` gives
    // `false`, and a payload without the field leaves `true`.
    state.links = payload.links ?? state.links;
    state.voiceEnabled = payload.voiceEnabled ?? state.voiceEnabled;
    state.clearEnabled = payload.clearEnabled ?? state.clearEnabled;
    state.escalationEnabled = payload.escalationEnabled ?? state.escalationEnabled;
    savedAnswers.enabled = payload.savedAnswersEnabled ?? savedAnswers.enabled;
    savedAnswers.canSave = payload.saveAnswersEnabled ?? savedAnswers.canSave;
    state.hydrated = true;
    // The id must not change during an answer, because the end of the stream marks whichever
    // conversation is current then as unread.
    if (payload.conversationId && state.status !== 'streaming') adoptConversationId(state, payload.conversationId);
  },
};
