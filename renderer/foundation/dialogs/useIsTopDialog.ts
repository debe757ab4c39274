import { useId, useLayoutEffect, useSyncExternalStore } from 'react';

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

/** Whether no other dialog lies over this one. The toolkit tells every open dialog of the Escape key. */
export function useIsTopDialog(isOpen: boolean): boolean {
  const dialog = useId();
  useLayoutEffect(() => {
    if (!isOpen) return;
    setOpenDialogs([...openDialogs, dialog]);
    // The key that closes this one still goes on to the others: the next below is on top only afterwards.
    return () => void setTimeout(() => setOpenDialogs(openDialogs.toSpliced(openDialogs.indexOf(dialog), 1)));
  }, [isOpen, dialog]);
  return useSyncExternalStore(watch, () => openDialogs.at(-1) === dialog);
}
