import { useState } from 'react';
import { useTypingPause } from '../../foundation/searching/useTypingPause';

const SEARCH_DELAY_MS = 300;

/** The text of a field that finds people, and the search that follows once the typing pauses. */
export function useDebouncedQuery(search: (text: string) => void) {
  const [query, showQuery] = useState('');
  const [searched, setSearched] = useState('');
  const atPause = useTypingPause(SEARCH_DELAY_MS);
  return {
    query,
    searched,
    setQuery(text: string) {
      // The server can't search for a text that ends so.
      if (text.trim().endsWith('#')) return;
      showQuery(text);
      atPause(() => {
        setSearched(text.trim());
        search(text.trim());
      });
    },
    clear() {
      atPause();
      showQuery('');
      setSearched('');
    },
  };
}
