import { useLayoutEffect } from 'react';
import { afterPaint } from '../afterPaint';
import { hasLostFocus } from './hasLostFocus';

type FocusRow = (id: string) => void;

const lists = new Map<string, FocusRow>();

/** Registers a list, so that `focusReturned` can focus its rows. `kind` says what the rows are, for example "note". */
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
 * when the toast with the "Undo" button closes.
 */
export function focusReturned(kind: string, id: string | number): void {
  afterPaint(() => {
    // The row gets the focus only if the focus is still in the toast or was lost. Otherwise, the user has already moved
    // the focus elsewhere.
    if (hasLostFocus() || document.activeElement?.closest('.kv-toaster')) lists.get(kind)?.(String(id));
  });
}
