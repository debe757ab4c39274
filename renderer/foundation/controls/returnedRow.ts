import { useLayoutEffect } from 'react';
import { afterPaint } from '../afterPaint';
import { hasLostFocus } from './hasLostFocus';

type FocusRow = (id: string) => void;

const lists = new Map<string, FocusRow>();

/** The shown list of such things can give the focus to one that came back. */
export function useReturnedRow(kind: string, focusRow: FocusRow): void {
  useLayoutEffect(() => {
    lists.set(kind, focusRow);
    return () => {
      if (lists.get(kind) === focusRow) lists.delete(kind);
    };
  });
}

/** The toast with its "Undo" takes the focus along: what came back gets it, once its list has drawn it. */
export function focusReturned(kind: string, id: string | number): void {
  afterPaint(() => {
    // A toast fades for a moment with the focus in it.
    if (hasLostFocus() || document.activeElement?.closest('.kv-toaster')) lists.get(kind)?.(String(id));
  });
}
