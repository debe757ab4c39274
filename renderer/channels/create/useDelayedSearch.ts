import { useCallback, useEffect, useRef, useState } from 'react';
import { CREATE_CHANNEL_SEARCH_DELAY_MS } from '../createChannelSearchDelay';

/** Does the newest of what it is given once the typing pauses; nothing, when it is given nothing. */
export function useDelay(): (work?: () => void) => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return useCallback((work) => {
    clearTimeout(timer.current);
    if (work) timer.current = setTimeout(work, CREATE_CHANNEL_SEARCH_DELAY_MS);
  }, []);
}

interface DelayedSearch<Found> {
  search: (text: string) => Promise<Found>;
  /** What a field without a text shows. */
  none: Found;
  /** An empty text lists everything. */
  searchesBlank?: boolean;
}

/** A search field's text and what was found for it: only the newest question has an answer. */
export function useDelayedSearch<Found>({ search, none, searchesBlank = false }: DelayedSearch<Found>) {
  const [query, showQuery] = useState('');
  const [found, setFound] = useState(none);
  const [searching, setSearching] = useState(false);
  const newest = useRef(0);
  const later = useDelay();

  const ask = async (text: string, asked: number) => {
    const answer = await search(text);
    if (asked !== newest.current) return;
    setFound(answer);
    setSearching(false);
  };
  const searchNow = (text = query) => {
    later();
    setSearching(true);
    void ask(text, ++newest.current);
  };
  const setQuery = (text: string) => {
    showQuery(text);
    const asked = ++newest.current;
    const isWanted = searchesBlank || text.trim() !== '';
    setSearching(isWanted);
    if (!isWanted) setFound(none);
    later(isWanted ? () => void ask(text, asked) : undefined);
  };
  return { query, found, searching, setQuery, searchNow };
}
