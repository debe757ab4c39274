import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { isComposing } from '../controls/isComposing';
import { useFirstByEnter } from './useFirstByEnter';

export interface Match {
  key: string | number;
  /** The id of its element, where it must be a known one. */
  id?: string;
  name: string;
  detail?: string;
  picture?: ReactNode;
  /** Stands at the end of its row. */
  end?: ReactNode;
  /** Where a choice stays in the list. */
  isChosen?: boolean;
  isDisabled?: boolean;
  take: () => void;
}

interface Matches {
  query: string;
  matches: readonly Match[];
  /** What shows is for an earlier text: Enter takes none of it that isn't marked, and waits for the answer. */
  isSearching?: boolean;
  /** Some of those who were found are chosen already, and not among the matches: nobody is missing. */
  hasChosen?: boolean;
  /** For a field that takes several: the next name can be typed while the last one is searched for. */
  onQuery?: (query: string) => void;
  /** The place of the match that is marked at first; -1 for none. */
  first?: number;
  listId?: string;
}

/**
 * What a search field has found, for `MatchList`. The field keeps the focus: its arrow keys mark a match, its Enter takes the
 * marked one, at first the first.
 */
export function useMatches(props: Matches) {
  const { query, matches, isSearching = false, hasChosen = false, onQuery, first = 0, listId: givenId } = props;
  const ownId = useId();
  const listId = givenId ?? ownId;
  const [known, setKnown] = useState(query);
  const [mark, setMark] = useState<{ key: Match['key']; isTaken?: boolean } | null>(null);
  // What was marked for another text says nothing about this one.
  if (known !== query) {
    setKnown(query);
    setMark(null);
  }
  // One that has gone leaves its mark to none, unless it was taken: Enter must not take whoever moved up.
  const markedAt = matches.findIndex(({ key }) => key === mark?.key);
  const at = !mark || (mark.isTaken && markedAt < 0) ? first : markedAt;
  const marked = matches[at];
  const hasMarked = mark !== null && !mark.isTaken;
  const idOf = ({ key, id = `${listId}-${key}` }: Match) => id;

  const take = () => {
    if (!marked || marked.isDisabled) return hasChosen;
    setMark({ key: marked.key, isTaken: true });
    // Somebody who is chosen already goes again only when the person has marked them.
    if (!marked.isChosen || hasMarked) marked.take();
    return true;
  };
  const { text, onText, onEnter, isWaiting } = useFirstByEnter({ query, isAnswered: !isSearching, take, onQuery });
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (isComposing(event.nativeEvent) || (!step && event.key !== 'Enter')) return;
    event.preventDefault();
    if (step) {
      const next = matches.at(at < 0 ? Math.min(step, 0) : (at + step) % matches.length);
      setMark(next ? { key: next.key } : null);
      return;
    }
    // Whom the person has marked is meant, though the list is for an earlier text.
    if (isWaiting() || (isSearching && !hasMarked)) {
      setMark(null);
      onEnter();
    } else take();
    // The next name is typed over this one.
    if (onQuery) event.currentTarget.select();
  };
  const isShown = matches.length > 0;
  return {
    /** What the field shows, and hears. */
    text,
    onText,
    fieldProps: {
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': isShown,
      'aria-controls': isShown ? listId : undefined,
      'aria-activedescendant': marked && idOf(marked),
      onKeyDown,
    } as const,
    listProps: { id: listId, matches, marked, idOf, onMark: (key: Match['key']) => setMark({ key }) },
  };
}
