import { useEffect, useRef, useState } from 'react';
import { afterPaint } from '../afterPaint';
import { presentField } from '../meantInput/writing';

const ROW = '[data-roving-row]';

/**
 * Returns the element that gets the focus when the panel closes. This is the focused element, or the button of the menu
 * if a menu entry has the focus. The entry will no longer exist when the panel closes.
 */
function openerOf(focused: Element | null): HTMLElement | null {
  const menu = focused?.closest('[role="menu"]');
  const button = document.getElementById(menu?.getAttribute('aria-labelledby') ?? '');
  return button ?? (focused as HTMLElement | null);
}

/**
 * When a panel closes with the focus inside, the focus returns to the element that had it before. If that element was
 * removed, its row gets the focus, because a row may remove its buttons when it loses the focus. If the row is gone
 * too, `focusOther` is called. A focus outside the panel isn't moved.
 */
export function useReturnFocus(focusOther?: () => void): void {
  // The focused element is read in the first render, before an element in the panel takes the focus.
  const [opener] = useState(() => {
    const { activeElement: focused } = document;
    // If a button of the navigation rail has the focus, the user has just returned to an area whose panel was still
    // open. The button hasn't opened this panel, so it doesn't get the focus when the panel closes.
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
      // The header beside the panel may have been too narrow for its buttons. They reappear only with the next frame,
      // so the focus can return to them only then.
      afterPaint(() => focusBack() || other.current?.());
    },
    [opener, row],
  );
}
