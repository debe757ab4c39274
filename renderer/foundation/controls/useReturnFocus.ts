import { useEffect, useRef, useState } from 'react';
import { afterPaint } from '../afterPaint';
import { presentField } from '../meantInput/writing';

const ROW = '[data-roving-row]';

/** A menu's entry has gone by then: the menu's own button stands for it, wherever the menu was drawn. */
function openerOf(focused: Element | null): HTMLElement | null {
  const menu = focused?.closest('[role="menu"]');
  const button = document.getElementById(menu?.getAttribute('aria-labelledby') ?? '');
  return button ?? (focused as HTMLElement | null);
}

/**
 * A panel that closes with the focus inside gives it back to what had it when the panel opened, or to the row where that
 * stood: a row's buttons go when the focus leaves it. Who clicked or typed elsewhere stays there. Where neither is left,
 * `focusOther` finds a place.
 */
export function useReturnFocus(focusOther?: () => void): void {
  // Taken before what is in the panel takes the focus.
  const [opener] = useState(() => {
    const { activeElement: focused } = document;
    // Back from an app a panel is there as it was: nothing on the rail has opened it.
    return focusOther && focused?.closest('[data-app-rail]') ? null : openerOf(focused);
  });
  const [row] = useState(() => opener?.closest<HTMLElement>(ROW));
  const other = useRef(focusOther);
  useEffect(
    () => () => {
      const focusBack = () => {
        const field = opener && presentField(opener);
        if (document.activeElement === document.body) {
          (field?.isConnected ? field : row)?.focus({ preventScroll: true });
        }
        return document.activeElement !== document.body;
      };
      if (focusBack()) return;
      // A header that was narrow beside the panel shows its buttons again with the next drawing.
      afterPaint(() => focusBack() || other.current?.());
    },
    [opener, row],
  );
}
