import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { recordViewChange } from '../inputGuard/viewChanges';
import { fillTemplate } from '../text/fillTemplate';
import { showToast } from '../utils/showToast';
import { recordFailedSearch, useBlockSubmit } from './submitWhenAdded';

interface FirstFound {
  query: string;
  /** True when the results belong to `query`, and not to an earlier text. */
  isUpToDate: boolean;
  /** Selects the first result. Returns false if nobody was found. People who are already selected count as found. */
  take: () => boolean;
  /**
   * Called with the next text to search for. Only needed for a field that accepts several names, so that the user can
   * type a name while the previous one is still being searched for.
   */
  onQuery?: (query: string) => void;
  /**
   * True when Enter opens the result, such as a chat, instead of adding it to a form. Forms then don't wait for the
   * search.
   */
  leadsAway?: boolean;
}

/**
 * Selects the first result on Enter. If the results haven't arrived yet, the first one is selected as soon as they do.
 * A second Enter does nothing. Otherwise, it would send the form.
 */
export function useFirstByEnter({ query, isUpToDate, take, onQuery, leadsAway = false }: FirstFound) {
  /**
   * The names that the user has confirmed with Enter, but that aren't added yet. The first one is being searched for.
   */
  const ended = useRef<string[]>([]);
  /** The text that the user has typed since pressing Enter, while earlier names are still being searched for. */
  const typed = useRef<string | null>(null);
  /** The text that the user types while an earlier name is being searched for. Null when the field shows `query`. */
  const [text, setText] = useState<string | null>(null);
  const [isAwaited, setAwaited] = useState(false);
  useBlockSubmit(isAwaited && !leadsAway);

  const forget = () => {
    ended.current = [];
    typed.current = null;
    setText(null);
    setAwaited(false);
  };
  const takeWanted = () => {
    const [name, next] = ended.current;
    if (name === undefined) return;
    // The user has deleted or changed the name since pressing Enter, so nobody is selected.
    if (name !== query.trim()) return forget();
    if (!isUpToDate) return;
    ended.current.shift();
    const isTaken = take();
    // If the user presses Enter twice, this prevents the second press from triggering the next action, such as sending
    // the form.
    recordViewChange();
    if (!isTaken) recordFailedSearch();
    const following = next ?? typed.current;
    if (next === undefined) forget();
    if (following === null) return;
    if (!isTaken) showToast(fillTemplate('chat_person_not_added', { name }), 'warning');
    onQuery?.(following);
  };
  const takeWhenLoaded = useEffectEvent(takeWanted);
  useEffect(() => {
    // The selected names and the text in the field are updated in one step. Otherwise, a letter that is typed in
    // between would be lost.
    if (ended.current.length > 0) queueMicrotask(() => flushSync(takeWhenLoaded));
  });
  return {
    /** True while a name confirmed with Enter isn't added yet. */
    isWaiting: () => ended.current.length > 0,
    text: text ?? query,
    onText(given: string) {
      // The user has deleted a name after confirming it with Enter, so it must not be added.
      if (given === '' && typed.current === null) ended.current.pop();
      if (ended.current.length === 0) {
        forget();
        return onQuery?.(given);
      }
      typed.current = given;
      setText(given);
    },
    onEnter() {
      const name = (typed.current ?? query).trim();
      if (!name || (ended.current.length > 0 && typed.current === null)) return;
      // If the name doesn't appear at once, some users type it again. It is added only once.
      if (!ended.current.includes(name)) ended.current.push(name);
      typed.current = null;
      setAwaited(true);
      takeWanted();
    },
  };
}
