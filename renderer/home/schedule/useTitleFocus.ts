import { type FocusEvent, useEffect, useRef } from 'react';
import { menuButtonOf } from '../../foundation/controls/menuButtonOf';

/** The title of the control's own row, those that follow, and then those before, the nearest first. */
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
 * A button that goes with what it has answered leaves the focus to the title in its place. The same button there would
 * answer, with the next Enter, what nobody has read.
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
      // Menus tell of their focus here too, though they stand elsewhere.
      if (currentTarget.contains(target))
        held.current = { control: target, titles: titlesAround(currentTarget, target) };
    },
    onBlur({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      // Disabled while it works, or the window has gone to the back: nobody has left it.
      const isStill = target.matches(':disabled') || document.activeElement === target;
      if (!isStill && !currentTarget.contains(menuButtonOf(relatedTarget))) held.current = null;
    },
  };
}
