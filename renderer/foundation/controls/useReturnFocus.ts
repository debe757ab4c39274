import { useEffect, useState } from 'react';

const ROW = '[data-roving-row]';

/**
 * A panel that closes with the focus inside gives it back to what had it when the panel opened, or to the row where that
 * stood: a row's buttons go when the focus leaves it. Who clicked or typed elsewhere stays there.
 */
export function useReturnFocus(): void {
  // Taken before what is in the panel takes the focus.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const [row] = useState(() => opener?.closest<HTMLElement>(ROW));
  useEffect(
    () => () => {
      if (document.activeElement !== document.body) return;
      (opener?.isConnected ? opener : row)?.focus({ preventScroll: true });
    },
    [opener, row],
  );
}
