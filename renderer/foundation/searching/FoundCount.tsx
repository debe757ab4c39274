import { VisuallyHidden } from '@mantine/core';
import { useEffect, useEffectEvent, useState } from 'react';
import { translateFormat } from '../text/translateFormat';
import { translator } from '../text/translator';

/** Whoever types on would hear of each letter. */
const PAUSE_MS = 700;

interface FoundCountProps {
  /** What is searched for; empty without a search. */
  search: string;
  /** null while there is no answer. */
  count: number | null;
  /** There are further pages. */
  hasMore?: boolean;
}

function foundText(count: number, hasMore: boolean): string {
  if (count === 0) return translator.__('search_no_matches');
  if (hasMore) return translateFormat('search_found', { count: `${count}+` });
  return translateFormat(count === 1 ? 'search_found_one' : 'search_found', { count });
}

/** Tells those who can't see the list, once for each search, whether it has found anything. */
export function FoundCount({ search, count, hasMore = false }: FoundCountProps) {
  const [told, setTold] = useState({ search: '', text: '' });
  const isNews = search !== '' && count !== null && told.search !== search;
  const tell = useEffectEvent(() => setTold({ search, text: foundText(count ?? 0, hasMore) }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each letter begins the pause anew
  useEffect(() => {
    if (!isNews) return undefined;
    const timer = setTimeout(tell, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isNews, search]);
  return <VisuallyHidden role="status">{told.search === search && told.text}</VisuallyHidden>;
}
