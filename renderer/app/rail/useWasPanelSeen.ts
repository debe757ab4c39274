import { type SyntheticEvent, useEffect, useRef } from 'react';
import { whenShown } from '../lazyView';

/** Milliseconds that a user needs to notice that a panel has opened. */
const SEEING_MS = 300;

/**
 * Returns a function that checks whether the user had time to see the open panel before a click. Otherwise, the click
 * was meant to open the panel and must not close it.
 */
export function useWasPanelSeen(isOpen: boolean): (event: SyntheticEvent) => boolean {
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
