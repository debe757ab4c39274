import type { AppThunk } from '../../foundation/store/store';
import { loadAskAiHistoryAsync } from '../loaders/loadAskAiHistoryAsync';
import { loadPinnedAskAiAgentAsync } from '../loaders/loadPinnedAskAiAgentAsync';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import { loadSavedAnswersAsync } from '../saved/savedAnswerThunks';
import { loadAskAiAgentsAsync, loadAskAiHelpAsync, loadAskAiPromptsAsync } from './panelLoaders';

/** Reads what an outage has kept from the panel. */
export const catchUpAfterOutage = (): AppThunk => (dispatch, getState) => {
  const { threadsStatus, transcriptStatus, conversationId, promptsStatus, savedAnswers } = getState().askAi;
  if (threadsStatus === 'error') {
    // All of these were asked for together with the list.
    for (const load of [loadAskAiThreadsAsync, loadAskAiAgentsAsync, loadPinnedAskAiAgentAsync, loadAskAiHelpAsync])
      void dispatch(load());
  }
  if (transcriptStatus === 'error' && conversationId) void dispatch(loadAskAiHistoryAsync(conversationId));
  if (promptsStatus === 'error') void dispatch(loadAskAiPromptsAsync());
  if (savedAnswers.status === 'error') void dispatch(loadSavedAnswersAsync());
};
