import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { viewHasChanged } from '../meantInput/viewChanges';
import { fillTemplate } from '../text/fillTemplate';
import { showToast } from '../utils/showToast';
import { noteMiss, useAwaitedChoice } from './onceChosen';

interface FirstFound {
  query: string;
  /** The search is over: the list below shows whom the query fits, not an earlier one. */
  isAnswered: boolean;
  /** Tells whether there was anybody, be it somebody who is chosen already. */
  take: () => boolean;
  /** For a field that takes several: the next name can be typed while the last one is searched for. */
  onQuery?: (query: string) => void;
  /** Leads to what it finds: no form waits for that. */
  leadsAway?: boolean;
}

/**
 * Takes whoever stands first, and does nothing else: a second Enter must not send what was chosen. People who type fast press
 * Enter before the answer is there: it is heeded then.
 */
export function useFirstByEnter({ query, isAnswered, take, onQuery, leadsAway = false }: FirstFound) {
  /** The texts that Enter has ended. The first of them is being searched for. */
  const ended = useRef<string[]>([]);
  /** What was typed over the last of them. */
  const typed = useRef<string | null>(null);
  /** What the field shows meanwhile. */
  const [text, setText] = useState<string | null>(null);
  const [isAwaited, setAwaited] = useState(false);
  useAwaitedChoice(isAwaited && !leadsAway);

  const forget = () => {
    ended.current = [];
    typed.current = null;
    setText(null);
    setAwaited(false);
  };
  const takeWanted = () => {
    const [name, next] = ended.current;
    if (name === undefined) return;
    // Somebody has emptied the field, or wants another.
    if (name !== query.trim()) return forget();
    if (!isAnswered) return;
    ended.current.shift();
    const isTaken = take();
    // One more Enter was meant for the search as well, and not for what is done with whom it found.
    viewHasChanged();
    if (!isTaken) noteMiss();
    const following = next ?? typed.current;
    if (next === undefined) forget();
    if (following === null) return;
    if (!isTaken) showToast(fillTemplate('chat_person_not_added', { name }), 'warning');
    onQuery?.(following);
  };
  const takeAnswered = useEffectEvent(takeWanted);
  useEffect(() => {
    // All at once: the field would lose the letter that is typed while it changes hands.
    if (ended.current.length > 0) queueMicrotask(() => flushSync(takeAnswered));
  });
  return {
    /** Enter has been pressed, and nobody taken yet. */
    isWaiting: () => ended.current.length > 0,
    text: text ?? query,
    onText(given: string) {
      // Whoever deletes the name that Enter has ended doesn't want that person any more.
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
      // Whoever sees nothing happen types the name again, and means the same person.
      if (!ended.current.includes(name)) ended.current.push(name);
      typed.current = null;
      setAwaited(true);
      takeWanted();
    },
  };
}
