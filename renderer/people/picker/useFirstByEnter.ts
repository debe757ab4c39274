import { useEffect, useRef } from 'react';

interface FirstFound {
  query: string;
  /** The list below shows whom the query fits, not an earlier one. */
  isAnswered: boolean;
  take: () => void;
}

/** Takes whoever stands first. People who type fast press Enter before the answer is there: it is heeded then. */
export function useFirstByEnter({ query, isAnswered, take }: FirstFound): () => void {
  const wantedFor = useRef<string | null>(null);
  const takeWanted = () => {
    if (wantedFor.current === null || !isAnswered) return;
    const isStillWanted = wantedFor.current === query.trim();
    wantedFor.current = null;
    if (isStillWanted) take();
  };
  useEffect(takeWanted);
  return () => {
    wantedFor.current = query.trim();
    takeWanted();
  };
}
