import { useEffect, useEffectEvent, useId, useLayoutEffect, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';

/** The open dialogs of this page, the last one over all others. */
let openDialogs: readonly string[] = [];
const watchers = new Set<() => void>();

function setOpenDialogs(dialogs: readonly string[]): void {
  openDialogs = dialogs;
  for (const watcher of watchers) watcher();
}

const watch = (watcher: () => void) => {
  watchers.add(watcher);
  return () => watchers.delete(watcher);
};

const shown = new Set<string>();
/** The key or click that closed the last one. */
let closing: Event | undefined;

/** For keys of the page: behind a dialog they mean nothing, nor does the one that closes it. The next one does, at once. */
export const isDialogOpen = (): boolean => shown.size > 0 || (closing !== undefined && window.event === closing);

/** Something lies over the page: nobody reads what comes in behind it. */
export const isPageCovered = (): boolean => shown.size > 0;

export const useIsPageCovered = (): boolean => useSyncExternalStore(watch, isPageCovered);

/** How to close those that only show something. */
const passing = new Map<string, () => void>();

/** The person wants to see something else, which must not open behind a dialog. One that they work in stays, and what it covers. */
export function clearTheWay(): void {
  for (const dialog of [...shown].toReversed()) {
    const close = passing.get(dialog);
    if (!close) return;
    flushSync(close);
  }
}

/** The person is in a dialog: what comes up below it leaves the focus there. */
export const isInDialog = (): boolean =>
  shown.size > 0 && document.activeElement?.closest('[aria-modal="true"]') != null;

/** For what lies over the page, and would lie over a dialog too. */
export function useDialogOpening(isWatching: boolean, onOpen: () => void): void {
  const open = useEffectEvent(onOpen);
  useEffect(() => {
    if (!isWatching) return;
    const before = openDialogs.length;
    const stop = watch(() => openDialogs.length > before && open());
    return () => void stop();
  }, [isWatching]);
}

/**
 * Whether no other dialog lies over this one. The toolkit tells every open dialog of the Escape key. `pass` closes one that
 * only shows something.
 */
export function useIsTopDialog(isOpen: boolean, pass?: () => void): boolean {
  const dialog = useId();
  useLayoutEffect(() => {
    if (!isOpen || !pass) return;
    passing.set(dialog, pass);
    return () => void passing.delete(dialog);
  }, [isOpen, dialog, pass]);
  useLayoutEffect(() => {
    if (!isOpen) return;
    shown.add(dialog);
    setOpenDialogs([...openDialogs, dialog]);
    return () => {
      shown.delete(dialog);
      closing = window.event;
      // The key that closes it still goes on to others: only afterwards is the next below on top.
      setTimeout(() => setOpenDialogs(openDialogs.toSpliced(openDialogs.indexOf(dialog), 1)));
    };
  }, [isOpen, dialog]);
  return useSyncExternalStore(watch, () => openDialogs.at(-1) === dialog);
}
