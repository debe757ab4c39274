import type { AppThunk } from '../../foundation/store/store';
import { askAiActions } from '../state/askAiSlice';
import { resumeAskAiThreadAsync } from './threadLoaders';

/**
 * Opens the conversation in which an answer is being written. If there is none, opens the conversation with the latest
 * unread answer.
 */
export const showAskAiAnswerAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { status, conversationId, unreadConversationIds } = getState().askAi;
  const wanted = status === 'streaming' ? conversationId : (unreadConversationIds.at(-1) ?? conversationId);
  if (!wanted) {
    dispatch(askAiActions.askAiViewSet({ kind: 'chat' }));
    dispatch(askAiActions.askAiLatestRequested());
    return;
  }
  const isOpen = await dispatch(resumeAskAiThreadAsync(wanted));
  const { askAi } = getState();
  if (!isOpen || askAi.conversationId !== wanted) return;
  // Scrolls to the end, unless the user had scrolled up in this conversation before.
  if (askAi.conversationViews[wanted]?.position?.following !== false) dispatch(askAiActions.askAiLatestRequested());
};
