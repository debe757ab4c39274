import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { loadAskAiHistoryAsync } from '../loaders/loadAskAiHistoryAsync';
import { loadPinnedAskAiAgentAsync } from '../loaders/loadPinnedAskAiAgentAsync';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import { loadSavedAnswersAsync } from '../saved/savedAnswerThunks';
import { isInNewChat } from '../state/askAiState';
import { makeNewChatAsync } from '../turn/makeNewChatAsync';
import { loadAskAiAgentsAsync, loadAskAiHelpAsync, loadAskAiPromptsAsync } from './panelLoaders';

/**
 * Loads conversations, prompts and saved answers that failed to load during an outage. Also creates the chat that the
 * user has started meanwhile.
 */
export const catchUpAfterOutage = (): AppThunk => (dispatch, getState) => {
  const { askAi } = getState();
  const { threadsStatus, transcriptStatus, conversationId, promptsStatus, savedAnswers } = askAi;
  if (threadsStatus === 'error') {
    // If loading the conversations failed, loading the agents and example questions probably did too, because all are
    // requested together.
    for (const load of [loadAskAiThreadsAsync, loadAskAiAgentsAsync, loadPinnedAskAiAgentAsync, loadAskAiHelpAsync])
      void dispatch(load());
  }
  if (transcriptStatus === 'error' && conversationId) void dispatch(loadAskAiHistoryAsync(conversationId));
  if (isInNewChat(askAi)) {
    dispatch(makeNewChatAsync()).catch((failure: unknown) => {
      log.warn('[askAi/panel]', 'new chat not made', describeFailure(failure));
    });
  }
  if (promptsStatus === 'error') void dispatch(loadAskAiPromptsAsync());
  if (savedAnswers.status === 'error') void dispatch(loadSavedAnswersAsync());
};
