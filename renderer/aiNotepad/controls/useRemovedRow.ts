import { useLayoutEffect, useRef } from 'react';

/**
 * For a row that the person has asked to take away. The question about it has the focus by then, and would give it back to
 * nothing: the row that takes the place gets it. Answers what notes the row.
 */
export function useRemovedRow(
  keys: readonly string[],
  focusRow: (key: string) => void,
  /** A row may also go on under another key. */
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
