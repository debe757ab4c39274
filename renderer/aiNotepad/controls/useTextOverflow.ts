import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** Tells whether a text is cut off by the width of its element, at each size that the element takes. */
export function useTextOverflow<Element extends HTMLElement>(text: string): [RefObject<Element | null>, boolean] {
  const element = useRef<Element>(null);
  const [isCut, setCut] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width
  useLayoutEffect(() => {
    const box = element.current;
    if (!box) return undefined;
    if (typeof ResizeObserver === 'undefined') return undefined;
    // The observer tells at once, after the page has been laid out; measuring here would lay it out once more.
    const observer = new ResizeObserver(() => setCut(box.scrollWidth - box.clientWidth > 1));
    observer.observe(box);
    return () => observer.disconnect();
  }, [text]);
  return [element, isCut];
}
