import { useLayoutEffect } from 'react';
import { afterPaint } from '../afterPaint';
import { hasLostFocus } from './hasLostFocus';

type FocusRow = (id: string) => void;

const lists = new Map<string, FocusRow>();

/** Registers the visible list of a kind, such as "note", so that `focusReturned` can focus its rows. */
export function useReturnedRow(kind: string, focusRow: FocusRow): void {
  useLayoutEffect(() => {
    lists.set(kind, focusRow);
    return () => {
      if (lists.get(kind) === focusRow) lists.delete(kind);
    };
  });
}

/**
 * Focuses a row that the user has restored with "Undo", once its list is rendered. The focus would otherwise be lost
 * when the toast closes.
 */
export function focusReturned(kind: string, id: string | number): void {
  afterPaint(() => {
    // While the toast fades out, it still has the focus. Afterwards, no element has the focus. In both cases, the
    // restored row gets it.
    if (hasLostFocus() || document.activeElement?.closest('.kv-toaster')) lists.get(kind)?.(String(id));
  });
}
