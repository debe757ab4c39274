import { useEffect, useEffectEvent } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { hydrateAskAi } from '../loaders/hydrateAskAi';
import { loadAskAiMemoryAsync } from '../loaders/loadAskAiMemoryAsync';
import { loadPinnedAskAiAgentAsync } from '../loaders/loadPinnedAskAiAgentAsync';
import { loadAskAiThreadsAsync, searchAskAiThreadsAsync } from '../loaders/threadLoaders';
import { loadSavedAnswerMarksAsync, loadSavedAnswersAsync } from '../saved/savedAnswerThunks';
import { selectAskAiConversationId, selectAskAiThreadSearch, selectAskAiView } from '../state/askAiSelectors';
import { disconnectAskAiStream, ensureAskAiCable } from '../turn/askAiCable';
import { loadAskAiAgentsAsync, loadAskAiHelpAsync, loadAskAiPromptsAsync } from './panelLoaders';

const SEARCH_AFTER_MS = 250;

/**
 * Loads the data that the open view needs. Saved answers are loaded again when the window gets the focus, because the
 * user may have changed them on another device.
 */
export function usePanelLoading(isDocked: boolean): void {
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const { kind } = useSelector(selectAskAiView);
  const conversationId = useSelector(selectAskAiConversationId);
  const { query } = useSelector(selectAskAiThreadSearch);
  const hasSaved = useSelector(({ askAi }: RootState) => askAi.savedAnswers.enabled);

  const atPause = useTypingPause(SEARCH_AFTER_MS);

  const begin = useEffectEvent(() => {
    void dispatch(ensureAskAiCable());
    if (isDocked && store.getState().askAi.threadsStatus === 'loaded') return;
    for (const load of [
      hydrateAskAi,
      loadAskAiThreadsAsync,
      loadAskAiAgentsAsync,
      loadPinnedAskAiAgentAsync,
      loadAskAiHelpAsync,
    ])
      void dispatch(load());
  });
  useEffect(() => {
    begin();
    return () => void dispatch(disconnectAskAiStream({ preserveStream: true }));
  }, [dispatch]);

  useEffect(() => {
    // The user may have started conversations on another device.
    if (kind === 'history') void dispatch(loadAskAiThreadsAsync());
    if (kind === 'prompts') void dispatch(loadAskAiPromptsAsync());
    if (kind === 'memory') void dispatch(loadAskAiMemoryAsync());
  }, [dispatch, kind]);

  useEffect(() => {
    if (!hasSaved) return;
    const load = () => {
      if (kind === 'saved') void dispatch(loadSavedAnswersAsync());
      if (kind === 'chat' && conversationId) void dispatch(loadSavedAnswerMarksAsync(conversationId));
    };
    load();
    window.addEventListener('focus', load);
    return () => window.removeEventListener('focus', load);
  }, [dispatch, hasSaved, kind, conversationId]);

  useEffect(() => {
    const isSearched = kind === 'history' && query.trim();
    atPause(isSearched ? () => void dispatch(searchAskAiThreadsAsync()) : undefined);
  }, [dispatch, atPause, kind, query]);
}
