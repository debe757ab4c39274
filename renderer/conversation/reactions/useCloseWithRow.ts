import { type RefObject, useEffect, useEffectEvent } from 'react';
import { lastPress } from '../../foundation/inputGuard/pointerActivity';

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
    const isInside = (place: EventTarget | null) =>
      [row, opened.current].some((part) => part?.contains(place as Node | null));
    // After a choice in the message's context menu, the pointer is often over another message. The picker then stays open
    // until the pointer has reached it or its message.
    const press = lastPress();
    let hasArrived = press?.button === 0 && isInside(press.target);
    const onMove = ({ target }: MouseEvent) => {
      hasArrived ||= isInside(target);
      if (isInside(target)) {
        clearTimeout(timer);
        timer = undefined;
      } else if (hasArrived) timer ??= setTimeout(onLeft, LEAVE_MS);
    };
    document.addEventListener('mouseover', onMove);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('mouseover', onMove);
    };
  }, [rowId, opened, isOpen]);
}
