/*
 * Calls `onSelect` whenever the document's selection changes and is not empty, provided that it
 * began inside the list. A selection dragged in from outside doesn't count.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';

export function useSelectionIn(list: RefObject<HTMLElement | null>, onSelect: () => void): void {
  const tell = useEffectEvent(onSelect);
  useEffect(() => {
    const read = () => {
      const selection = document.getSelection();
      if (selection && !selection.isCollapsed && list.current?.contains(selection.anchorNode)) tell();
    };
    document.addEventListener('selectionchange', read);
    return () => document.removeEventListener('selectionchange', read);
  }, [list]);
}
