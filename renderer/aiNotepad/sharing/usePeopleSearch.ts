import { useEffect, useRef, useState } from 'react';
import { log } from '../../foundation/log/log';
import type { ShareCandidate } from '../records/sharingRecords';

const SEARCH_AFTER_MS = 250;

/** Null while they are being looked for. */
export type FoundPeople = readonly ShareCandidate[] | 'failed' | null;

/** Finds people while one types a name, but for those who are there already. */
export function usePeopleSearch(
  search: (query: string) => Promise<readonly ShareCandidate[]>,
  excluded: () => ReadonlyArray<string | number> = () => [],
) {
  const [query, setText] = useState('');
  const [results, setResults] = useState<FoundPeople>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(0);
  const known = useRef(excluded);
  known.current = excluded;
  useEffect(() => () => clearTimeout(timer.current), []);

  function setQuery(text: string): void {
    setText(text);
    clearTimeout(timer.current);
    latest.current += 1;
    const asked = latest.current;
    if (!text.trim()) {
      setResults(null);
      return;
    }
    const show = (people: readonly ShareCandidate[]) => {
      if (asked !== latest.current) return;
      const there = new Set(known.current().map(String));
      setResults(people.filter(({ user_id }) => !there.has(String(user_id))));
    };
    const fail = (failure: unknown) => {
      log.error('[aiNotepad/searchPeople]', failure);
      if (asked === latest.current) setResults('failed');
    };
    timer.current = setTimeout(() => void search(text).then(show, fail), SEARCH_AFTER_MS);
  }
  return { query, results, setQuery };
}
