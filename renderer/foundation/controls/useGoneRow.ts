import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isFocusComingBack } from '../meantInput/disabledControl';
import { menuButtonOf } from './menuButtonOf';

interface GoneRowOptions {
  keys: readonly string[];
  rowOf: (list: HTMLElement, key: string) => HTMLElement | null;
  /** A row may also be left out while it is far from what shows. */
  isGone?: (key: string) => boolean;
  /** A row may also go on under another key. */
  keyNow?: (key: string) => string;
}

/**
 * When the row with the focus goes away, the one after it takes the focus, or else the one before. When a control of the
 * row goes that had it, the row does.
 */
export function useGoneRow({ keys, rowOf, isGone = () => true, keyNow = (key) => key }: GoneRowOptions) {
  const held = useRef<{ list: HTMLElement; key: string; goesTo?: Element | null } | null>(null);
  const before = useRef(keys);
  useLayoutEffect(() => {
    const last = before.current;
    before.current = keys;
    if (!held.current || document.activeElement !== document.body || isFocusComingBack()) return;
    // The focus is still on its way to something else in the list.
    if (held.current.goesTo?.isConnected) return;
    const { list, key } = held.current;
    const now = keyNow(key);
    if (keys.includes(now)) {
      rowOf(list, now)?.focus({ preventScroll: true });
      return;
    }
    held.current = null;
    if (!isGone(key)) return;
    const at = last.indexOf(key);
    const isStill = (each: string) => keys.includes(each);
    const next = last.slice(at + 1).find(isStill) ?? last.slice(0, Math.max(at, 0)).findLast(isStill);
    if (next !== undefined) rowOf(list, next)?.focus({ preventScroll: true });
  }, [keys, rowOf, isGone, keyNow]);
  return {
    isFocused: () => held.current !== null,
    onRowFocus: (list: HTMLElement, key: string) => {
      held.current = { list, key };
    },
    // A row that is taken away tells of no such thing.
    onBlur: ({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
      // Nobody has left a control that is disabled while it works.
      if (target.matches(':disabled')) return;
      // The menu of a row goes with it.
      if (!currentTarget.contains(menuButtonOf(relatedTarget))) held.current = null;
      else if (held.current) held.current.goesTo = relatedTarget;
    },
  };
}
