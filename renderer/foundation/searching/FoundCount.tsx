import { VisuallyHidden } from '@mantine/core';
import { useEffect, useEffectEvent, useState } from 'react';
import { translateFormat } from '../text/translateFormat';
import { translator } from '../text/translator';

/**
 * Milliseconds without typing before screen readers announce the number of results. Otherwise, they would announce a
 * number for each letter.
 */
const PAUSE_MS = 700;

interface FoundCountProps {
  /** The text that is searched for. Empty without a search. */
  search: string;
  /** Null while the search is running. */
  count: number | null;
  /** True when there are more results than `count`. */
  hasMore?: boolean;
}

function foundText(count: number, hasMore: boolean): string {
  if (count === 0) return translator.__('search_no_matches');
  if (hasMore) return translateFormat('search_found', { count: `${count}+` });
  return translateFormat(count === 1 ? 'search_found_one' : 'search_found', { count });
}

/** Announces the number of results to screen readers, once for each search. */
export function FoundCount({ search, count, hasMore = false }: FoundCountProps) {
  const [told, setTold] = useState({ search: '', text: '' });
  const isNews = search !== '' && count !== null && told.search !== search;
  const tell = useEffectEvent(() => setTold({ search, text: foundText(count ?? 0, hasMore) }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each letter restarts the wait
  useEffect(() => {
    if (!isNews) return undefined;
    const timer = setTimeout(tell, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isNews, search]);
  return <VisuallyHidden role="status">{told.search === search && told.text}</VisuallyHidden>;
}
