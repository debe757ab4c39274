import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { AppDispatch } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { resumeAskAiThreadAsync } from '../loaders/threadLoaders';
import type { AskAiThreadMatch } from '../records/askAiRecords';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiState } from '../state/askAiState';
import { findMatchedTurnAsync, loadSearchMatchAsync } from './findMatchedTurn';

/**
 * The answer that the user has chosen in the search results or in the saved answers. For a saved answer, `query` is
 * empty.
 */
export interface LocatedAnswer {
  threadId: string;
  query: string;
  match?: AskAiThreadMatch;
  status: 'loading' | 'found' | 'missing' | 'error';
  index: number | null;
}

export interface ThreadOpening {
  openingThreadId: string | null;
  located: LocatedAnswer | null;
  isHighlighted: boolean;
  endHighlight: () => void;
  openAskAiThread: (threadId: string, match?: AskAiThreadMatch, query?: string) => Promise<void>;
  /** Shows another view, such as the history, and stops looking for the chosen answer in the conversation. */
  setView: (view: AskAiState['view']) => void;
}

/** Opens a conversation and finds the answer that the user has chosen, for example in the search results. */
export function useThreadOpening(): ThreadOpening {
  const dispatch = useDispatch<AppDispatch>();
  const [openingThreadId, setOpeningThreadId] = useState<string | null>(null);
  const [located, setLocated] = useState<LocatedAnswer | null>(null);
  const [isHighlighted, setHighlighted] = useState(false);
  const generation = useRef(0);
  const opening = useRef<string | null>(null);
  useEffect(
    () => () => {
      generation.current += 1;
    },
    [],
  );

  async function openAskAiThread(threadId: string, given?: AskAiThreadMatch, query = ''): Promise<void> {
    if (opening.current === threadId) return;
    opening.current = threadId;
    generation.current += 1;
    const own = generation.current;
    const isCurrent = () => generation.current === own;
    const isLocating = Boolean(given || query);
    const tell = (status: LocatedAnswer['status'], match = given, index: number | null = null) => {
      if (isCurrent()) setLocated(isLocating ? { threadId, query, match, status, index } : null);
    };
    tell('loading');
    setHighlighted(false);
    setOpeningThreadId(threadId);
    try {
      const isOpen = await dispatch(resumeAskAiThreadAsync(threadId));
      if (!isOpen) tell('error');
      if (!isOpen || !isLocating || !isCurrent()) return;
      const match = given ?? (await dispatch(loadSearchMatchAsync(threadId, query)));
      const index = match && isCurrent() ? await dispatch(findMatchedTurnAsync(match.message, isCurrent)) : null;
      tell(match && index === null ? 'missing' : 'found', match, index);
      if (isCurrent()) setHighlighted(index !== null);
    } catch (failure) {
      log.warn('[askAi/panel]', 'answer not located', describeFailure(failure));
      tell('error');
    } finally {
      if (opening.current === threadId) {
        opening.current = null;
        setOpeningThreadId(null);
      }
    }
  }

  function setView(view: AskAiState['view']): void {
    generation.current += 1;
    setLocated(null);
    setHighlighted(false);
    // The button that the user has clicked disappears together with the old view, so the question field gets the focus.
    dispatch(view.kind === 'chat' ? askAiActions.askAiComposerFocusRequested() : askAiActions.askAiViewSet(view));
  }
  return {
    openingThreadId,
    located,
    isHighlighted,
    endHighlight: () => setHighlighted(false),
    openAskAiThread,
    setView,
  };
}
