import { useCallback, useRef, useState } from 'react';
import { useTypingPause } from '../../foundation/searching/useTypingPause';

const SEARCH_DELAY_MS = 300;

/** The text of a field that finds people, and the search that follows once the typing pauses. */
export function useDebouncedQuery(search: (text: string) => void, delay = SEARCH_DELAY_MS) {
  const [query, showQuery] = useState('');
  const [searched, setSearched] = useState('');
  const atPause = useTypingPause(delay);
  const latest = useRef(search);
  latest.current = search;

  const setQuery = useCallback(
    (text: string) => {
      // The server can't search for a text that ends so.
      if (text.trim().endsWith('#')) return;
      showQuery(text);
      atPause(() => {
        setSearched(text.trim());
        latest.current(text.trim());
      });
    },
    [atPause],
  );
  const cancel = useCallback(() => atPause(), [atPause]);
  const clear = useCallback(() => {
    cancel();
    showQuery('');
    setSearched('');
  }, [cancel]);
  return { query, searched, setQuery, clear, cancel };
}
