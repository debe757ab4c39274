import { useRef } from 'react';

/**
 * Counts how often a dialog was opened. With this number as its React key, the dialog's state is reset each time it
 * opens.
 */
export function useOpenCount(isOpen: boolean): number {
  const seen = useRef({ isOpen: false, count: 0 });
  if (isOpen && !seen.current.isOpen) seen.current.count += 1;
  seen.current.isOpen = isOpen;
  return seen.current.count;
}
