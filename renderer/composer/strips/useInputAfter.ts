import { type RefObject, useEffect, useRef } from 'react';
import { placeCaretAtEnd } from '../input/caret';

/** For an element above an input: if it disappears together with keyboard focus, the input takes the focus. */
export function useInputAfter(): RefObject<HTMLDivElement | null> {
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
