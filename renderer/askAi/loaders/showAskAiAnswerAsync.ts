import type { AppThunk } from '../../foundation/store/store';
import { askAiActions } from '../state/askAiSlice';
import { resumeAskAiThreadAsync } from './threadLoaders';

/** Opens the conversation that an answer is being written in, or that has one which the person hasn't seen. */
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
  // Whoever has scrolled up there finds their place again.
  if (askAi.conversationViews[wanted]?.position?.following !== false) dispatch(askAiActions.askAiLatestRequested());
};
