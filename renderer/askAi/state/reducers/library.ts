/*
 * Stores the agents, prompts and remembered facts that were loaded for the assistant. Prompts and
 * memory each have a status that goes from loading to loaded or error, and the earlier entries
 * stay in place while loading or after a failure.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { AskAiAgent, AskAiHelpAgent, AskAiPinnedAgent, AskAiPrompt } from '../../records/askAiRecords';
import type { AskAiState } from '../askAiState';

export const libraryReducers = {
  askAiAgentsLoaded(state: AskAiState, { payload }: PayloadAction<AskAiAgent[]>) {
    state.agents = payload;
  },
  askAiPinnedAgentSet(state: AskAiState, { payload }: PayloadAction<AskAiPinnedAgent | null>) {
    state.pinnedAgent = payload;
  },
  askAiHelpLoaded(state: AskAiState, { payload }: PayloadAction<AskAiHelpAgent[]>) {
    state.helpAgents = payload;
  },

  askAiPromptsLoading(state: AskAiState) {
    state.promptsStatus = 'loading';
  },
  askAiPromptsLoaded(state: AskAiState, { payload }: PayloadAction<{ prompts: AskAiPrompt[]; truncated: boolean }>) {
    state.prompts = payload.prompts;
    state.promptsTruncated = payload.truncated;
    state.promptsStatus = 'loaded';
  },
  askAiPromptsFailed(state: AskAiState) {
    state.promptsStatus = 'error';
  },

  askAiMemoryLoading({ memory }: AskAiState) {
    memory.status = 'loading';
  },
  // The payload has no status, so it is set here together with the new facts.
  askAiMemoryLoaded(state: AskAiState, { payload }: PayloadAction<Omit<AskAiState['memory'], 'status'>>) {
    state.memory = { ...payload, status: 'loaded' };
  },
  askAiMemoryFailed({ memory }: AskAiState) {
    memory.status = 'error';
  },
  askAiMemoryForgotten({ memory }: AskAiState, { payload }: PayloadAction<{ all: true } | { id: number }>) {
    if ('all' in payload) {
      memory.facts = [];
      memory.total = 0;
      return;
    }
    const kept = memory.facts.filter(({ id }) => id !== payload.id);
    // The total is lowered only if a loaded fact was removed. With three facts and a total of 10,
    // a known ID gives 9, and repeating it keeps 9.
    if (kept.length < memory.facts.length) memory.total = Math.max(0, memory.total - 1);
    memory.facts = kept;
  },
};
