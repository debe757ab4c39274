import { useRef } from 'react';

/** Counts how often a dialog has opened. As its key it makes each opening begin anew, while a closing one stays. */
export function useOpenings(isOpen: boolean): number {
  const seen = useRef({ isOpen: false, count: 0 });
  if (isOpen && !seen.current.isOpen) seen.current.count += 1;
  seen.current.isOpen = isOpen;
  return seen.current.count;
}
