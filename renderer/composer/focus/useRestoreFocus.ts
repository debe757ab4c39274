import { useEffect, useRef } from 'react';

const isLost = (element: Element | null) =>
  !element || element === document.body || element === document.documentElement;

const canTakeFocus = (element: HTMLElement) => element.isConnected && !element.matches(':disabled');

/**
 * Where work may take away the control that began it: once `isActive` ends, the focus goes to that control, or else to the
 * other. Where the control always comes back, the whole page sees to it (`foundation/meantInput/disabledControl.ts`).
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
