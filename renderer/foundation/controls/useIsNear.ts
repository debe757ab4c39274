import { type RefObject, useEffect, useState } from 'react';

const MARGIN = 200;

/** True once the element has come within `margin` pixels of the visible area, and from then on. */
export function useIsNear(element: RefObject<HTMLElement | null>, margin = MARGIN): boolean {
  const [isNear, setNear] = useState(typeof IntersectionObserver === 'undefined');
  useEffect(() => {
    if (isNear || !element.current) return undefined;
    // `rootMargin` enlarges `root`, so `root` must be the element that cuts off the content. For menus and dialogs,
    // this is the window (null), otherwise the body.
    const root = element.current.closest('[data-portal]') ? null : document.body;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setNear(true);
      },
      // `rootMargin` has no effect within scrolling elements, so `scrollMargin` adds the same margin to them.
      { root, rootMargin: `${margin}px`, scrollMargin: `${margin}px` },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [isNear, element, margin]);
  return isNear;
}
