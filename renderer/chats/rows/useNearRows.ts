import { type RefObject, useLayoutEffect, useState } from 'react';
import { CHAT_LIST, CHAT_ROW_HEIGHT } from './listedChats';

/** Rows are added and removed in steps of this size. One step more is rendered above and below the visible area. */
const STEP = 8;
const FIRST_ROWS = 3 * STEP;

interface NearRows {
  first: number;
  end: number;
}

/** Returns the range of rows near the visible area of the list. */
export function useNearRows(section: RefObject<HTMLElement | null>): NearRows {
  const [rows, setRows] = useState<NearRows>({ first: 0, end: FIRST_ROWS });

  useLayoutEffect(() => {
    const element = section.current;
    const list = element?.closest(`[${CHAT_LIST}]`);
    if (!element || !list) return;
    const aboveList = () => list.getBoundingClientRect().top - element.getBoundingClientRect().top;
    const measure = () => {
      const above = aboveList();
      const seen = Math.ceil(list.clientHeight / CHAT_ROW_HEIGHT / STEP) * STEP;
      const start = Math.floor(above / CHAT_ROW_HEIGHT / STEP) * STEP;
      const first = Math.max(start - STEP, 0);
      const end = Math.max(start + seen + 2 * STEP, 0);
      setRows((known) => (known.first === first && known.end === end ? known : { first, end }));
    };
    // If the first rows don't fill the visible area, more rows are needed before the first paint. Otherwise, it is
    // enough that the observer calls `measure` a moment later.
    if (aboveList() + list.clientHeight > FIRST_ROWS * CHAT_ROW_HEIGHT) measure();
    list.addEventListener('scroll', measure, { passive: true });
    // When a section above changes its height, the rows move in or out of the visible area, so they are measured again.
    const sizes = new ResizeObserver(measure);
    sizes.observe(list);
    if (list.firstElementChild) sizes.observe(list.firstElementChild);
    return () => {
      list.removeEventListener('scroll', measure);
      sizes.disconnect();
    };
  }, [section]);

  return rows;
}
