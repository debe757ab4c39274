import { useState } from 'react';
import { useTypingPause } from '../../foundation/searching/useTypingPause';

const SEARCH_DELAY_MS = 300;

/** Keeps the text of a search field and calls `search` after a pause in typing. */
export function useDebouncedQuery(search: (text: string) => void) {
  const [query, showQuery] = useState('');
  const [searched, setSearched] = useState('');
  const atPause = useTypingPause(SEARCH_DELAY_MS);
  return {
    query,
    searched,
    setQuery(text: string) {
      // Ignores text that ends in #, because the server can't search for it.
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
