import { useRef, useState } from 'react';
import { useTypingPause } from './useTypingPause';

interface TypedSearch<Found> {
  /** Milliseconds without typing before the search begins. */
  waitMs: number;
  /** Must not reject. The result itself must show whether the search has failed. */
  search: (text: string) => Promise<Found>;
  /** The result for an empty field. */
  none: Found;
  /**
   * True when a search for an empty text returns everything. Otherwise, an empty text returns `none` without a search.
   */
  searchesBlank?: boolean;
}

/**
 * The text of a search field and its results. Until the results for the latest text arrive, the earlier ones remain.
 */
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
      const results = await latest.current(text);
      if (signal.aborted) return;
      setFound(() => results);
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
