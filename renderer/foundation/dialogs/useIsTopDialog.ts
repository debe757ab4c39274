import { useEffect, useEffectEvent, useId, useLayoutEffect, useSyncExternalStore } from 'react';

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

/** Whether no other dialog lies over this one. The toolkit tells every open dialog of the Escape key. */
export function useIsTopDialog(isOpen: boolean): boolean {
  const dialog = useId();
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
