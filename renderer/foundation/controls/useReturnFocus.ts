import { useEffect } from 'react';

/**
 * A panel that closes with the focus inside gives it back to what had it when the panel opened. Who clicked or typed
 * elsewhere stays there.
 */
export function useReturnFocus(): void {
  useEffect(() => {
    const opener = document.activeElement as HTMLElement | null;
    return () => {
      if (document.activeElement === document.body) opener?.focus({ preventScroll: true });
    };
  }, []);
}
