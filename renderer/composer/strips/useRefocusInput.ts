import { type RefObject, useEffect, useRef } from 'react';
import { placeCaretAtEnd } from '../input/caret';

/**
 * Returns a ref for an element above an input. If the element disappears while it has keyboard focus, the input takes
 * the focus.
 */
export function useRefocusInput(): RefObject<HTMLDivElement | null> {
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const composer = strip.current?.parentElement;
    return () => {
      const input = composer?.querySelector<HTMLElement>('[contenteditable="true"]');
      if (input && document.activeElement === document.body) placeCaretAtEnd(input);
    };
  }, []);
  return strip;
}
