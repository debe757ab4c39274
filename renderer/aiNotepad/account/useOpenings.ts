import { useRef } from 'react';

/**
 * Counts how often a dialog has opened. Used as React key, it resets the dialog each time it opens, but not while it
 * closes.
 */
export function useOpenings(isOpen: boolean): number {
  const seen = useRef({ isOpen: false, count: 0 });
  if (isOpen && !seen.current.isOpen) seen.current.count += 1;
  seen.current.isOpen = isOpen;
  return seen.current.count;
}
