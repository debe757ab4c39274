import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Tells of text that is selected in the list, also in an answer that is still being written. */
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
