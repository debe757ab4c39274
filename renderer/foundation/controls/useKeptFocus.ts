import { type FocusEvent, type RefObject, useEffect, useRef } from 'react';

interface HeldButton {
  button: HTMLElement;
  text: string | null;
  /** Its place among the buttons with that text: one in each row. */
  at: number;
}

const buttonsWith = (text: string | null, box: HTMLElement | null) =>
  [...(box?.querySelectorAll<HTMLElement>('button') ?? [])].filter(({ textContent }) => textContent === text);

/**
 * A button that is disabled while it works, or goes with its row, loses the focus. It gets it back, or else the same
 * button of the row that took its place.
 */
export function useKeptFocus(box: RefObject<HTMLElement | null>, fallback: RefObject<HTMLElement | null>) {
  const held = useRef<HeldButton | null>(null);
  useEffect(() => {
    if (!held.current || document.activeElement !== document.body) return;
    const { button, text, at } = held.current;
    const others = buttonsWith(text, box.current);
    const next = button.isConnected ? button : (others[at] ?? others.at(-1) ?? fallback.current);
    // A button that is disabled for the moment takes no focus, and is tried again.
    next?.focus({ preventScroll: true });
  });
  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const text = target.textContent;
      const at = buttonsWith(text, box.current).indexOf(target);
      held.current = at < 0 ? null : { button: target, text, at };
    },
    /** Whoever leaves the button for another place stays there. */
    onBlur({ target }: FocusEvent<HTMLElement>) {
      setTimeout(() => {
        const isLost = !target.isConnected || target.matches(':disabled');
        if (!isLost && held.current?.button === target) held.current = null;
      });
    },
  };
}
