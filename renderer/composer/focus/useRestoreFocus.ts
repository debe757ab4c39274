import { useEffect, useRef } from 'react';

const isLost = (element: Element | null) =>
  !element || element === document.body || element === document.documentElement;

const canTakeFocus = (element: HTMLElement) => element.isConnected && !element.matches(':disabled');

/**
 * Moves keyboard focus back to the button that started an action when `isActive` becomes false, unless another element
 * has the focus. If the button is gone, `fallback` gets the focus. Buttons that are only disabled during the action
 * don't need this, because `watchDisabledControls` handles them.
 */
export function useRestoreFocus(isActive: boolean, fallback: () => HTMLElement | null | undefined): void {
  const remembered = useRef<HTMLElement | null>(null);
  const wasActive = useRef(false);
  useEffect(() => {
    const focused = document.activeElement;
    if (isActive && !wasActive.current) {
      remembered.current = focused instanceof HTMLElement && !isLost(focused) ? focused : null;
    } else if (!isActive && wasActive.current && isLost(focused)) {
      const earlier = remembered.current;
      (earlier && canTakeFocus(earlier) ? earlier : fallback())?.focus();
    }
    wasActive.current = isActive;
  }, [isActive, fallback]);
}
