import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isFocusComingBack } from '../inputGuard/disabledControl';
import { menuButtonOf } from './menuButtonOf';

interface GoneRowOptions {
  keys: readonly string[];
  rowOf: (list: HTMLElement, key: string) => HTMLElement | null;
  /** Returns false for a row that still exists, but isn't rendered because it is far from the visible part. */
  isGone?: (key: string) => boolean;
  /** Returns the current key of a row, for example when the server's ID has replaced the temporary ID of a note. */
  keyNow?: (key: string) => string;
}

/**
 * When the focused row is removed, the next row gets the focus, or the previous one at the end of the list. When a
 * focused control within a row is removed, the row gets the focus.
 */
export function useGoneRow({ keys, rowOf, isGone = () => true, keyNow = (key) => key }: GoneRowOptions) {
  const held = useRef<{ list: HTMLElement; key: string; goesTo?: Element | null } | null>(null);
  const before = useRef(keys);
  useLayoutEffect(() => {
    const last = before.current;
    before.current = keys;
    if (!held.current || document.activeElement !== document.body || isFocusComingBack()) return;
    // The focus is just moving to another element of the list, so it isn't lost.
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
    // Forgets the row when the user leaves the list. If the focused row is removed, React reports no blur event. So the
    // row isn't forgotten, and the next row can get the focus.
    onBlur: ({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
      // The button has lost the focus only because it was disabled during its action. The row is still remembered,
      // because the action may remove it, and the next row must then get the focus.
      if (target.matches(':disabled')) return;
      // The menu of a row is rendered outside the list. When the focus moves to the menu, the user hasn't left the
      // list.
      if (!currentTarget.contains(menuButtonOf(relatedTarget))) held.current = null;
      else if (held.current) held.current.goesTo = relatedTarget;
    },
  };
}
