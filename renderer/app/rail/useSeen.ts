import { type SyntheticEvent, useEffect, useRef } from 'react';
import { whenShown } from '../lazyView';

/** So long it takes people to see what shows. */
const SEEING_MS = 300;

/**
 * Tells of a click whether the panel that its button has opened was seen by then. A click that was made before undoes
 * nothing: it was to open the panel, too.
 */
export function useSeen(isOpen: boolean): (event: SyntheticEvent) => boolean {
  const shownAt = useRef(Number.POSITIVE_INFINITY);
  useEffect(() => {
    shownAt.current = Number.POSITIVE_INFINITY;
    if (!isOpen) return;
    return whenShown(() => {
      shownAt.current = performance.now();
    });
  }, [isOpen]);
  return ({ timeStamp }) => timeStamp - shownAt.current > SEEING_MS;
}
