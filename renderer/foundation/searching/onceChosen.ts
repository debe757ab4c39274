import { useEffect, useEffectEvent, useId, useState, useSyncExternalStore } from 'react';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { fillTemplate } from '../text/fillTemplate';
import { translator } from '../text/translator';

/** The fields that search for somebody whom people have chosen by Enter. */
const awaited = new Set<string>();
const watchers = new Set<() => void>();
/** How many such searches have found nobody. */
let misses = 0;

const watch = (watcher: () => void) => {
  watchers.add(watcher);
  return () => watchers.delete(watcher);
};
const tell = () => {
  for (const watcher of watchers) watcher();
};

/** Nobody was found: forms that wait for the choice aren't sent without it. */
export function noteMiss(): void {
  misses += 1;
}

/** Lets forms wait as long as it holds. */
export function useAwaitedChoice(isAwaited: boolean): void {
  const field = useId();
  useEffect(() => {
    if (!isAwaited) return;
    awaited.add(field);
    tell();
    return () => {
      awaited.delete(field);
      tell();
    };
  }, [isAwaited, field]);
}

/**
 * Sends a form once everybody is in it who was chosen by Enter, also by those who are faster than the server, and whatever else
 * the same key has changed. `named` is what is typed in the field and stands for nobody yet: whoever typed it believes that they
 * are in it, and is asked with a `DiscardChangesDialog`.
 */
export function useOnceChosen(send: () => void, named = '') {
  const name = named.trim();
  const { requestDiscard, discardDialogProps: leftOutProps } = useDiscardGuard(name !== '', {
    title: fillTemplate('chat_leave_out_person', { name }),
    message: fillTemplate('chat_person_not_added', { name }),
    discardLabel: translator.__('chat_leave_out'),
    resetKey: name,
  });
  const isAwaited = useSyncExternalStore(watch, () => awaited.size > 0);
  const [missesBefore, setMissesBefore] = useState<number | null>(null);
  const sendNow = useEffectEvent(() => requestDiscard(send));
  useEffect(() => {
    if (missesBefore === null || isAwaited) return;
    setMissesBefore(null);
    if (missesBefore === misses) sendNow();
  }, [missesBefore, isAwaited]);
  return {
    isWaiting: missesBefore !== null && isAwaited,
    send: () => setMissesBefore(misses),
    leftOutProps,
  };
}
