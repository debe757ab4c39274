import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { isComposing } from '../controls/isComposing';

export interface Match {
  key: string | number;
  name: string;
  detail?: string;
  picture?: ReactNode;
  take: () => void;
}

interface Matches {
  query: string;
  matches: readonly Match[];
  /** What shows is for an earlier text: Enter takes none of it. */
  isSearching?: boolean;
}

/**
 * What a search field has found, for `MatchList`. The field keeps the focus: its arrow keys mark a match, its Enter takes the
 * marked one, at first the first.
 */
export function useMatches({ query, matches, isSearching = false }: Matches) {
  const listId = useId();
  const [known, setKnown] = useState(query);
  const [markedKey, setMarkedKey] = useState<Match['key'] | null>(null);
  // What was marked for another text says nothing about this one.
  if (known !== query) {
    setKnown(query);
    setMarkedKey(null);
  }
  // One that has gone leaves its mark to none: Enter must not take whoever moved up.
  const at = markedKey === null ? 0 : matches.findIndex(({ key }) => key === markedKey);
  const marked = matches[at];
  const idOf = ({ key }: Match) => `${listId}-${key}`;

  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (isComposing(event.nativeEvent) || (!step && event.key !== 'Enter')) return;
    event.preventDefault();
    if (step) {
      const next = at < 0 ? Math.min(step, 0) : (at + step) % matches.length;
      setMarkedKey(matches.at(next)?.key ?? null);
    } else if (marked && !isSearching) {
      setMarkedKey(null);
      marked.take();
    }
  };
  const isShown = matches.length > 0;
  return {
    fieldProps: {
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': isShown,
      'aria-controls': isShown ? listId : undefined,
      'aria-activedescendant': marked && idOf(marked),
      onKeyDown,
    } as const,
    listProps: { id: listId, matches, marked, idOf, onMark: setMarkedKey },
  };
}
