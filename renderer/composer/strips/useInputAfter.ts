import { type RefObject, useEffect, useRef } from 'react';
import { placeCaretAtEnd } from '../input/caret';

/** For what stands above an input: when it goes, and the focus with it, the person writes on. */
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
