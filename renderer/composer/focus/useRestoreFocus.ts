import { useEffect, useRef } from 'react';

const isLost = (element: Element | null) =>
  !element || element === document.body || element === document.documentElement;

const canTakeFocus = (element: HTMLElement) => element.isConnected && !element.matches(':disabled');

/** A control that is disabled for a while loses the focus; once `isActive` ends, it gets it back. */
export function useRestoreFocus(isActive: boolean, fallback?: () => HTMLElement | null | undefined): void {
  const remembered = useRef<HTMLElement | null>(null);
  const wasActive = useRef(false);
  useEffect(() => {
    const focused = document.activeElement;
    if (isActive && !wasActive.current) {
      remembered.current = focused instanceof HTMLElement && !isLost(focused) ? focused : null;
    } else if (!isActive && wasActive.current && isLost(focused)) {
      const earlier = remembered.current;
      (earlier && canTakeFocus(earlier) ? earlier : fallback?.())?.focus();
    }
    wasActive.current = isActive;
  }, [isActive, fallback]);
}
