import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { AskAiState } from '../state/askAiState';
import styles from './AskAiPanel.module.css';
import type { LocatedAnswer } from './useThreadOpening';

interface LocateBarProps {
  located: LocatedAnswer;
  onBack: (view: AskAiState['view']) => void;
  onRetry: () => void;
}

/**
 * Shown above a conversation after the user has opened a search result or a saved answer. Has a button to return to the
 * list, and says if the answer was not found.
 */
export function LocateBar({ located: { query, status }, onBack, onRetry }: LocateBarProps) {
  const isSearch = query !== '';
  const words: Record<LocatedAnswer['status'], ReactNode> = {
    loading: (
      <>
        <Spinner size={14} /> {translator.__(isSearch ? 'ask_ai_search_locating' : 'ask_ai_history_opening')}
      </>
    ),
    missing: translator.__(isSearch ? 'ask_ai_search_missing' : 'ask_ai_saved_unavailable'),
    error: (
      <button type="button" className={controls.link} onClick={onRetry}>
        {translator.__('ask_ai_retry')}
      </button>
    ),
    found: null,
  };
  return (
    <div className={styles.locate}>
      <button type="button" className={controls.link} onClick={() => onBack({ kind: isSearch ? 'history' : 'saved' })}>
        <Icon icon={ArrowLeft} size={14} /> {translator.__(isSearch ? 'ask_ai_search_back' : 'ask_ai_saved_answers')}
      </button>
      <span role="status">{words[status]}</span>
    </div>
  );
}
