import { type RefObject, useLayoutEffect, useState } from 'react';
import { CHAT_LIST, CHAT_ROW_HEIGHT } from './listedChats';

/**
 * Number of rows that are added or removed at once while the user scrolls. At least as many are rendered above and
 * below the visible area.
 */
const STEP = 8;
const FIRST_ROWS = 3 * STEP;

interface NearRows {
  first: number;
  end: number;
}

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
    // If the first rows don't fill the visible area, more rows must be rendered before the first paint.
    if (aboveList() + list.clientHeight > FIRST_ROWS * CHAT_ROW_HEIGHT) measure();
    list.addEventListener('scroll', measure, { passive: true });
    // Measures again when the list or a section above changes its height, because the rows then move in or out of the
    // visible area.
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
