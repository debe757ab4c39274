import { type RefObject, useEffect, useState } from 'react';

/** Rows come and go this many at a time, and as many are ready beyond what is seen. */
const STEP = 8;

interface Near {
  first: number;
  end: number;
}

/** At first what the window could show: the rest can wait until that is painted. */
const firstSeen = (scrollTop: number, rowHeight: number): Near => {
  const first = Math.floor(scrollTop / rowHeight);
  return { first, end: first + Math.ceil(window.innerHeight / rowHeight) };
};

/** Which rows of a long list are near what is seen of it. They are alike in height, and alone in what scrolls. */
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
