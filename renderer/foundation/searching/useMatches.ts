import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { isComposing } from '../controls/isComposing';
import { pasteAddress } from './pasteAddress';
import { useFirstByEnter } from './useFirstByEnter';

export interface Match {
  key: string | number;
  /** The ID of the match's HTML element. Only needed if other code uses the ID. */
  id?: string;
  name: string;
  detail?: string;
  picture?: ReactNode;
  end?: ReactNode;
  /** True when the match is selected. Only needed if selected matches stay in the list. */
  isChosen?: boolean;
  isDisabled?: boolean;
  take: () => void;
}

interface Matches {
  query: string;
  matches: readonly Match[];
  /**
   * True while the matches still belong to an earlier text. Enter then waits for the new matches, except when the user
   * has marked a match.
   */
  isSearching?: boolean;
  /**
   * True when some results are missing in `matches` because they are selected already. An empty list then doesn't mean
   * that nobody was found.
   */
  hasChosen?: boolean;
  /**
   * Called with the next text to search for. Only needed for a field that accepts several names, so that the user can
   * type a name while the previous one is still being searched for.
   */
  onQuery?: (query: string) => void;
  /** The index of the match that is marked initially, or -1 for none. */
  first?: number;
  listId?: string;
}

/**
 * Connects a search field with a `MatchList`. The field keeps the focus, while the arrow keys mark a match and Enter
 * selects it. Initially, the first match is marked.
 */
export function useMatches(props: Matches) {
  const { query, matches, isSearching = false, hasChosen = false, onQuery, first = 0, listId: givenId } = props;
  const ownId = useId();
  const listId = givenId ?? ownId;
  const [known, setKnown] = useState(query);
  const [mark, setMark] = useState<{ key: Match['key']; isTaken?: boolean } | null>(null);
  // A new text brings other matches, so the match that the user had marked is no longer marked.
  if (known !== query) {
    setKnown(query);
    setMark(null);
  }
  // If the marked match disappears because it was selected, the first one is marked. If it disappears for another
  // reason, none is marked, so that Enter doesn't select another person.
  const markedAt = matches.findIndex(({ key }) => key === mark?.key);
  const at = !mark || (mark.isTaken && markedAt < 0) ? first : markedAt;
  const marked = matches[at];
  const hasMarked = mark !== null && !mark.isTaken;
  const idOf = ({ key, id = `${listId}-${key}` }: Match) => id;

  const take = () => {
    if (!marked || marked.isDisabled) return hasChosen;
    setMark({ key: marked.key, isTaken: true });
    // `take` would deselect a match that is already selected. This is only wanted if the user has marked the match, not
    // if it was marked automatically.
    if (!marked.isChosen || hasMarked) marked.take();
    return true;
  };
  const { text, onText, onEnter, isWaiting } = useFirstByEnter({ query, isUpToDate: !isSearching, take, onQuery });
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (isComposing(event.nativeEvent) || (!step && event.key !== 'Enter')) return;
    event.preventDefault();
    if (step) {
      // After the last match comes the first new one, and not a selected one above it, which Enter would deselect.
      const after = at + step === matches.length ? Math.max(first, 0) : at + step;
      const next = matches.at(at < 0 ? Math.min(step, 0) : after);
      setMark(next ? { key: next.key } : null);
      return;
    }
    // While a search is running, Enter waits for its results, unless the user has marked a match in the old list.
    if (isWaiting() || (isSearching && !hasMarked)) {
      setMark(null);
      onEnter();
    } else take();
    // Selects the text in the field, so that the next name that the user types replaces it.
    if (onQuery) event.currentTarget.select();
  };
  const isShown = matches.length > 0;
  return {
    text,
    onText,
    fieldProps: {
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': isShown,
      'aria-controls': isShown ? listId : undefined,
      'aria-activedescendant': marked && idOf(marked),
      onKeyDown,
      onPaste: pasteAddress,
    } as const,
    listProps: {
      id: listId,
      matches,
      marked,
      idOf,
      onMark: (key: Match['key'], isTaken = false) => setMark({ key, isTaken }),
    },
  };
}
