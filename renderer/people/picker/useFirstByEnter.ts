import { useEffect, useRef } from 'react';
import { viewHasChanged } from '../../foundation/meantInput/viewChanges';

interface FirstFound {
  query: string;
  /** The list below shows whom the query fits, not an earlier one. */
  isAnswered: boolean;
  take: () => void;
}

/**
 * Takes whoever stands first, and does nothing else: a second Enter must not send what was chosen. People who type fast press
 * Enter before the answer is there: it is heeded then.
 */
export function useFirstByEnter({ query, isAnswered, take }: FirstFound): () => void {
  const wantedFor = useRef<string | null>(null);
  const takeWanted = () => {
    if (wantedFor.current === null || !isAnswered) return;
    const isStillWanted = wantedFor.current === query.trim();
    wantedFor.current = null;
    if (!isStillWanted) return;
    take();
    // One more Enter was meant for the search as well, and not for what is done with whom it found.
    viewHasChanged();
  };
  useEffect(takeWanted);
  return () => {
    wantedFor.current = query.trim() || null;
    takeWanted();
  };
}
