import { type FocusEvent, useEffect, useRef } from 'react';
import { menuButtonOf } from '../../foundation/controls/menuButtonOf';

/**
 * Returns the titles of the rows in the order in which they should get the focus: the row of `control`, those below it,
 * and then those above it.
 */
function titlesAround(list: HTMLElement, control: HTMLElement): HTMLElement[] {
  const titles = [...list.querySelectorAll<HTMLElement>('[data-row-title]')];
  const isAfter = (title: HTMLElement) => control.compareDocumentPosition(title) & Node.DOCUMENT_POSITION_FOLLOWING;
  const own = Math.max(
    titles.findLastIndex((title) => !isAfter(title)),
    0,
  );
  return [...titles.slice(own), ...titles.slice(0, own).reverse()];
}

/**
 * Moves the keyboard focus when the focused button disappears with its row. The next row's title gets the focus, not
 * its button. Otherwise, pressing Enter again would reply to an invitation that the user has not read.
 */
export function useTitleFocus() {
  const list = useRef<HTMLElement>(null);
  const held = useRef<{ control: HTMLElement; titles: HTMLElement[] } | null>(null);
  useEffect(() => {
    if (!held.current || !list.current) return;
    const { control, titles } = held.current;
    if (control.isConnected) {
      held.current.titles = titlesAround(list.current, control);
      return;
    }
    held.current = null;
    if (document.activeElement === document.body)
      titles.find(({ isConnected }) => isConnected)?.focus({ preventScroll: true });
  });
  return {
    ref: list,
    onFocus({ target, currentTarget }: FocusEvent<HTMLElement>) {
      // React also reports focus events from open menus, which are outside the list. These are ignored.
      if (currentTarget.contains(target))
        held.current = { control: target, titles: titlesAround(currentTarget, target) };
    },
    onBlur({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      // The row still counts as focused when a request only disables its button, and when the window goes to the
      // background.
      const isStill = target.matches(':disabled') || document.activeElement === target;
      if (!isStill && !currentTarget.contains(menuButtonOf(relatedTarget))) held.current = null;
    },
  };
}
