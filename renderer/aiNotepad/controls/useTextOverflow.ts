import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** Returns a ref for an element, and whether its text is cut off. Updates when the element is resized. */
export function useTextOverflow<Element extends HTMLElement>(text: string): [RefObject<Element | null>, boolean] {
  const element = useRef<Element>(null);
  const [isCut, setCut] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the width depends on the text
  useLayoutEffect(() => {
    const box = element.current;
    if (!box) return undefined;
    if (typeof ResizeObserver === 'undefined') return undefined;
    // Measures in the observer, which is called right after layout. Measuring outside it would cause an additional
    // layout.
    const observer = new ResizeObserver(() => setCut(box.scrollWidth - box.clientWidth > 1));
    observer.observe(box);
    return () => observer.disconnect();
  }, [text]);
  return [element, isCut];
}
