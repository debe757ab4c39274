import { type FocusEvent, type RefObject, useEffect, useRef } from 'react';

interface HeldButton {
  button: HTMLElement;
  text: string | null;
  /**
   * Index of the button among the buttons with the same text. Each row has one such button, so this is also the index
   * of the row.
   */
  at: number;
}

const buttonsWith = (text: string | null, box: HTMLElement | null) =>
  [...(box?.querySelectorAll<HTMLElement>('button') ?? [])].filter(({ textContent }) => textContent === text);

/**
 * Returns the focus to a button that was disabled during its action. If the button was removed with its row, the same
 * button of the next row gets the focus.
 */
export function useFocusAfterAction(box: RefObject<HTMLElement | null>, fallback: RefObject<HTMLElement | null>) {
  const held = useRef<HeldButton | null>(null);
  useEffect(() => {
    const { activeElement } = document;
    // The user has clicked outside `box` while the button was disabled.
    if (activeElement !== document.body && !box.current?.contains(activeElement)) held.current = null;
    if (!held.current || activeElement !== document.body) return;
    const { button, text, at } = held.current;
    const others = buttonsWith(text, box.current);
    const next = button.isConnected ? button : (others[at] ?? others.at(-1) ?? fallback.current);
    // If the button is still disabled, it can't take the focus. The next render then tries again.
    next?.focus({ preventScroll: true });
  });
  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const text = target.textContent;
      const at = buttonsWith(text, box.current).indexOf(target);
      held.current = at < 0 ? null : { button: target, text, at };
    },
    /**
     * Forgets the focused button when the user moves the focus elsewhere, but not when the button was disabled or
     * removed.
     */
    onBlur({ target }: FocusEvent<HTMLElement>) {
      setTimeout(() => {
        const isLost = !target.isConnected || target.matches(':disabled');
        if (!isLost && held.current?.button === target) held.current = null;
      });
    },
  };
}
