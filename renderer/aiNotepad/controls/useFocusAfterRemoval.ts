import { useLayoutEffect, useRef } from 'react';

/**
 * Focuses the next row after a row has been deleted. The confirmation dialog would otherwise return the focus to the
 * deleted row. Call the returned function with the row's key before the dialog opens.
 */
export function useFocusAfterRemoval(
  keys: readonly string[],
  focusRow: (key: string) => void,
  /** Returns the current key of a row. Needed when keys can change, for example when a new note gets its server ID. */
  keyNow = (key: string) => key,
): (key: string) => void {
  const removed = useRef<{ key: string; at: number } | null>(null);
  useLayoutEffect(() => {
    if (!removed.current || keys.includes(keyNow(removed.current.key))) return;
    const next = keys[Math.min(removed.current.at, keys.length - 1)];
    removed.current = null;
    const focused = document.activeElement;
    if (next !== undefined && (focused === document.body || focused?.closest('[role="dialog"]'))) focusRow(next);
  });
  return (key) => {
    removed.current = { key, at: keys.indexOf(key) };
  };
}
