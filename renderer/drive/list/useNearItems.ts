import { type RefObject, useEffect, useState } from 'react';

/**
 * Number of rows that are added or removed at a time while the user scrolls. At least as many are rendered above and
 * below the visible part.
 */
const STEP = 8;

interface Near {
  first: number;
  end: number;
}

/** Returns the rows for the first paint: only as many as fit into the window. A few more are added afterwards. */
const firstSeen = (scrollTop: number, rowHeight: number): Near => {
  const first = Math.floor(scrollTop / rowHeight);
  return { first, end: first + Math.ceil(window.innerHeight / rowHeight) };
};

/**
 * Returns which rows of a long list are near the visible area. All rows must have the same height and start at the top
 * of `scroller`.
 */
export function useNearItems(scroller: RefObject<HTMLElement | null>, rowHeight: number, scrollTop = 0): Near {
  const [near, setNear] = useState(() => firstSeen(scrollTop, rowHeight));
  useEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    const measure = () => {
      const start = Math.floor(element.scrollTop / rowHeight / STEP) * STEP;
      const seen = Math.ceil(element.clientHeight / rowHeight / STEP) * STEP;
      const first = Math.max(start - STEP, 0);
      const end = start + seen + 2 * STEP;
      setNear((known) => (known.first === first && known.end === end ? known : { first, end }));
    };
    element.addEventListener('scroll', measure, { passive: true });
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => {
      element.removeEventListener('scroll', measure);
      sizes.disconnect();
    };
  }, [scroller, rowHeight]);
  return near;
}
