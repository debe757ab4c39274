import { useEffect, useEffectEvent, useId, useState, useSyncExternalStore } from 'react';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { useDialogOpening } from '../dialogs/useIsTopDialog';
import { fillTemplate } from '../text/fillTemplate';
import { translator } from '../text/translator';

/** The IDs of fields that are still searching for a name which the user has confirmed with Enter. */
const awaited = new Set<string>();
const watchers = new Set<() => void>();
/** The number of names that the user has confirmed with Enter, but that weren't found. */
let misses = 0;

const watch = (watcher: () => void) => {
  watchers.add(watcher);
  return () => watchers.delete(watcher);
};
const tell = () => {
  for (const watcher of watchers) watcher();
};

/**
 * Call this when nobody was found for a name that the user has confirmed with Enter. A form that waits for this name is
 * then not sent, because the person would be missing.
 */
export function recordFailedSearch(): void {
  misses += 1;
}

/**
 * Call this in a search field. While `isAwaited` is true, forms with `useSubmitWhenAdded` aren't sent, because the
 * field is still searching for a name.
 */
export function useBlockSubmit(isAwaited: boolean): void {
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
 * Sends a form, but first waits until all names that the user has confirmed with Enter are added. `named` is a name
 * that is still in the field. The user may believe that it was added, so a `DiscardChangesDialog` asks before the form
 * is sent without it.
 */
export function useSubmitWhenAdded(send: () => void, named = '') {
  const name = named.trim();
  const { requestDiscard, discardDialogProps: leftOutProps } = useDiscardGuard(name !== '', {
    title: fillTemplate('chat_leave_out_person', { name }),
    message: fillTemplate('chat_person_not_added', { name }),
    discardLabel: translator.__('chat_leave_out'),
    resetKey: name,
  });
  const isAwaited = useSyncExternalStore(watch, () => awaited.size > 0);
  const [missesBefore, setMissesBefore] = useState<number | null>(null);
  // If the user closes the form while it waits, a dialog asks "Discard changes?". The form must then not be sent.
  useDialogOpening(missesBefore !== null, () => setMissesBefore(null));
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
