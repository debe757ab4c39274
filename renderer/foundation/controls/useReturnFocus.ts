import { useEffect, useRef, useState } from 'react';
import { afterPaint } from '../afterPaint';
import { currentFieldOf } from '../inputGuard/writing';

const ROW = '[data-roving-row]';

/**
 * Returns the element that gets the focus when the panel closes. This is the element that has the focus now. For a menu
 * entry, it is the button of the menu, because the entry will disappear.
 */
function openerOf(focused: Element | null): HTMLElement | null {
  const menu = focused?.closest('[role="menu"]');
  const button = document.getElementById(menu?.getAttribute('aria-labelledby') ?? '');
  return button ?? (focused as HTMLElement | null);
}

/**
 * When a panel closes while it has the focus, the focus returns to the element that had it before, or to the row of
 * that element. If both were removed, `focusOther` is called.
 */
export function useReturnFocus(focusOther?: () => void): void {
  // The focused element is read in the first render, before an element in the panel takes the focus.
  const [opener] = useState(() => {
    const { activeElement: focused } = document;
    // If the user returns to an area whose panel is still open, a button of the navigation rail has the focus. This
    // button hasn't opened the panel, so it must not get the focus when the panel closes.
    return focusOther && focused?.closest('[data-app-rail]') ? null : openerOf(focused);
  });
  const [row] = useState(() => opener?.closest<HTMLElement>(ROW));
  const other = useRef(focusOther);
  useEffect(
    () => () => {
      const focusBack = () => {
        const field = opener && currentFieldOf(opener);
        if (document.activeElement === document.body) {
          (field?.isConnected ? field : row)?.focus({ preventScroll: true });
        }
        return document.activeElement !== document.body;
      };
      if (focusBack()) return;
      // The header beside the panel may have hidden its buttons for lack of room. They reappear with the next frame,
      // and can get the focus only then.
      afterPaint(() => focusBack() || other.current?.());
    },
    [opener, row],
  );
}
