import { type RefObject, useEffect, useState } from 'react';

const MARGIN = 200;

/** True from the moment when the element has come close to what can be seen. */
export function useIsNear(element: RefObject<HTMLElement | null>, margin = MARGIN): boolean {
  const [isNear, setNear] = useState(typeof IntersectionObserver === 'undefined');
  useEffect(() => {
    if (isNear || !element.current) return undefined;
    // The page clips what reaches below the window, and would leave no margin there. What floats over it has no part in that.
    const root = element.current.closest('[data-portal]') ? null : document.body;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setNear(true);
      },
      // What scrolls within the window has an edge of its own.
      { root, rootMargin: `${margin}px`, scrollMargin: `${margin}px` },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [isNear, element, margin]);
  return isNear;
}
