import { useRef, useState } from 'react';
import { useTypingPause } from './useTypingPause';

interface TypedSearch<Found> {
  /** How long the typing pauses before anybody is asked. */
  waitMs: number;
  /** Never rejects: what it finds says so if it could not look. */
  search: (text: string) => Promise<Found>;
  /** What a field without a text shows. */
  none: Found;
  /** An empty text lists everything. */
  searchesBlank?: boolean;
}

/** A search field's text and what was found for it; until the newest text has its answer, what an earlier one has found. */
export function useTypedSearch<Found>({ waitMs, search, none, searchesBlank = false }: TypedSearch<Found>) {
  const [query, showQuery] = useState('');
  const [found, setFound] = useState(none);
  const [isSearching, setSearching] = useState(false);
  const atPause = useTypingPause(waitMs);
  const latest = useRef(search);
  latest.current = search;

  const searchFor = (text: string, wait?: number) => {
    const isWanted = searchesBlank || text.trim() !== '';
    const ask = async (signal: AbortSignal) => {
      const answer = await latest.current(text);
      if (signal.aborted) return;
      setFound(() => answer);
      setSearching(false);
    };
    showQuery(text);
    setSearching(isWanted);
    if (!isWanted) setFound(() => none);
    atPause(isWanted ? ask : undefined, wait);
  };
  return {
    query,
    found,
    isSearching,
    setQuery: (text: string) => searchFor(text),
    searchNow: (text = query) => searchFor(text, 0),
  };
}
