import { type FocusEvent, type RefObject, useEffect, useRef } from 'react';

interface HeldButton {
  button: HTMLElement;
  text: string | null;
  /**
   * Index of the button among those with the same text. Each row has one such button, so this is also the index of the
   * row.
   */
  at: number;
}

const buttonsWith = (text: string | null, box: HTMLElement | null) =>
  [...(box?.querySelectorAll<HTMLElement>('button') ?? [])].filter(({ textContent }) => textContent === text);

/**
 * Returns the focus to a button that has lost it because it was disabled during its action. If the button was removed
 * with its row, the same button of the next row gets the focus.
 */
export function useKeptFocus(box: RefObject<HTMLElement | null>, fallback: RefObject<HTMLElement | null>) {
  const held = useRef<HeldButton | null>(null);
  useEffect(() => {
    if (!held.current || document.activeElement !== document.body) return;
    const { button, text, at } = held.current;
    const others = buttonsWith(text, box.current);
    const next = button.isConnected ? button : (others[at] ?? others.at(-1) ?? fallback.current);
    // A disabled button can't take the focus, but the next render tries again.
    next?.focus({ preventScroll: true });
  });
  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const text = target.textContent;
      const at = buttonsWith(text, box.current).indexOf(target);
      held.current = at < 0 ? null : { button: target, text, at };
    },
    /** Forgets the button when the user moves the focus elsewhere. */
    onBlur({ target }: FocusEvent<HTMLElement>) {
      setTimeout(() => {
        const isLost = !target.isConnected || target.matches(':disabled');
        if (!isLost && held.current?.button === target) held.current = null;
      });
    },
  };
}
