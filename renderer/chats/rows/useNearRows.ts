import { type RefObject, useLayoutEffect, useState } from 'react';
import { CHAT_LIST, CHAT_ROW_HEIGHT } from './listedChats';

/** Rows come and go this many at a time, and as many are ready beyond what is seen. */
const STEP = 8;
const FIRST_ROWS = 3 * STEP;

interface NearRows {
  first: number;
  end: number;
}

/** Which rows of a section are near what is seen of the list. */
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
    // Where the first rows fill what is seen, the others can wait until it is painted: the observer asks for them then.
    if (aboveList() + list.clientHeight > FIRST_ROWS * CHAT_ROW_HEIGHT) measure();
    list.addEventListener('scroll', measure, { passive: true });
    // Sections above may grow and shrink.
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
