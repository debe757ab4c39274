import { type RefObject, useEffect, useEffectEvent } from 'react';

const LEAVE_MS = 400;

/** Closes the menu or picker of a message shortly after the pointer has left both this menu and the message's row. */
export function useCloseWithRow(
  rowId: string | undefined,
  opened: RefObject<HTMLElement | null>,
  isOpen: boolean,
  close: () => void,
): void {
  const onLeft = useEffectEvent(close);
  useEffect(() => {
    const row = rowId === undefined ? null : document.getElementById(rowId);
    if (!row || !isOpen) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const onMove = ({ target }: MouseEvent) => {
      const isInside = [row, opened.current].some((part) => part?.contains(target as Node));
      if (isInside) {
        clearTimeout(timer);
        timer = undefined;
      } else timer ??= setTimeout(onLeft, LEAVE_MS);
    };
    document.addEventListener('mouseover', onMove);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('mouseover', onMove);
    };
  }, [rowId, opened, isOpen]);
}
