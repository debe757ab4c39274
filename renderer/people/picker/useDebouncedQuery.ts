import { useCallback, useEffect, useRef, useState } from 'react';

const SEARCH_DELAY_MS = 300;

/** A field's text, and the search that follows once the typing pauses. */
export function useDebouncedQuery(search: (text: string) => void, delay = SEARCH_DELAY_MS) {
  const [query, showQuery] = useState('');
  const [searched, setSearched] = useState('');
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(search);
  latest.current = search;

  const cancel = useCallback(() => clearTimeout(timer.current), []);
  useEffect(() => cancel, [cancel]);

  const setQuery = useCallback(
    (text: string) => {
      // The server can't search for it.
      if (text.trim().endsWith('#')) return;
      showQuery(text);
      cancel();
      timer.current = setTimeout(() => {
        setSearched(text.trim());
        latest.current(text.trim());
      }, delay);
    },
    [cancel, delay],
  );
  const clear = useCallback(() => {
    cancel();
    showQuery('');
    setSearched('');
  }, [cancel]);
  return { query, searched, setQuery, clear, cancel };
}
