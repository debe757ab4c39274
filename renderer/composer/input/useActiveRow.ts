import { useEffect } from 'react';

/** Tells screen readers which row of a list is selected while keyboard focus stays in the input. */
export function useActiveRow(rowId: string | null): void {
  useEffect(() => {
    const input = document.activeElement;
    if (!rowId || !input) return;
    input.setAttribute('aria-activedescendant', rowId);
    return () => input.removeAttribute('aria-activedescendant');
  }, [rowId]);
}
