import { useEffect, useEffectEvent, useId, useLayoutEffect, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';

/** The IDs of the open dialogs. The last one is on top. */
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
/** The key or click event that last closed a dialog. */
let closing: Event | undefined;

/** True when shortcuts of the page must be ignored: while a dialog is open, and during the key event that closes it. */
export const isDialogOpen = (): boolean => shown.size > 0 || (closing !== undefined && window.event === closing);

/** True while a dialog covers the page, so that the user can't read what appears there. */
export const isPageCovered = (): boolean => shown.size > 0;

export const useIsPageCovered = (): boolean => useSyncExternalStore(watch, isPageCovered);

/**
 * Functions that close dialogs, keyed by dialog ID. Missing for dialogs that must stay open, such as forms and
 * questions.
 */
const passing = new Map<string, () => void>();

/**
 * Closes the dialogs that cover the page, for example after a click on a notification. Stops at the first dialog that
 * must stay open, such as a form or a question.
 */
export function closeCoveringDialogs(): void {
  for (const dialog of [...shown].toReversed()) {
    const close = passing.get(dialog);
    if (!close) return;
    flushSync(close);
  }
}

const isFocusInDialog = () => document.activeElement?.closest('[aria-modal="true"]') != null;

/** True while a dialog has the focus. Content that appears on the page below must not take the focus. */
export const isInDialog = (): boolean => shown.size > 0 && isFocusInDialog();

/** True while the focus is still in a dialog that has just closed. It must then return to the page. */
export const isInClosedDialog = (): boolean => shown.size === 0 && isFocusInDialog();

/** Calls `onOpen` when a dialog opens. Popups use this to close, because they would cover the dialog. */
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
 * Returns true when this dialog is the topmost one, because Escape closes only that one. `pass` closes the dialog when
 * the user opens something else. Leave `pass` out if the dialog may contain unsaved input.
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
      // The key that has closed this dialog still reaches the dialogs below. They must not close too, so this dialog
      // counts as the topmost one until the key event has ended.
      setTimeout(() => setOpenDialogs(openDialogs.toSpliced(openDialogs.indexOf(dialog), 1)));
    };
  }, [isOpen, dialog]);
  return useSyncExternalStore(watch, () => openDialogs.at(-1) === dialog);
}
