import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { firstRowBelow, type ListLayout, rowWithId } from './listLayout';

/** Rows come and go by so many pixels at a time, and as much is ready beyond what is seen. */
const STEP = 320;

export interface Stretch {
  from: number;
  to: number;
}

/** The list that was seen last, maybe before another app took its place. */
let seenList = '';
/** The first row that is seen of it, and how far it stands above the edge. */
let anchor: { id: string; above: number } | null = null;
atSessionEnd(() => {
  seenList = '';
  anchor = null;
});

/**
 * Which stretch of a long list is seen. When rows come or go above it, what the person looks at stays where it is; another
 * list begins at its top.
 */
export function useSeenRows(list: RefObject<HTMLElement | null>, layout: ListLayout, listName: string): Stretch {
  const [seen, setSeen] = useState<Stretch>({ from: 0, to: 4 * STEP });
  const shown = useRef(layout);

  useLayoutEffect(() => {
    if (seenList === listName) return;
    seenList = listName;
    anchor = null;
    if (list.current) list.current.scrollTop = 0;
  }, [listName, list]);

  useLayoutEffect(() => {
    shown.current = layout;
    const row = rowWithId(layout, anchor?.id ?? null);
    if (!row || !list.current || !anchor) return;
    const wanted = row.top + anchor.above;
    if (Math.abs(wanted - list.current.scrollTop) >= 1) list.current.scrollTop = wanted;
  }, [layout, list]);

  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return undefined;
    const measure = () => {
      const { scrollTop, clientHeight } = element;
      const from = (Math.floor(scrollTop / STEP) - 1) * STEP;
      const to = (Math.ceil((scrollTop + clientHeight) / STEP) + 1) * STEP;
      setSeen((known) => (known.from === from && known.to === to ? known : { from, to }));
      const first = firstRowBelow(shown.current, scrollTop);
      // At its top the list shows what is new.
      anchor = first && scrollTop > 0 ? { id: first.id, above: scrollTop - first.top } : null;
    };
    measure();
    element.addEventListener('scroll', measure, { passive: true });
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => {
      element.removeEventListener('scroll', measure);
      sizes.disconnect();
    };
  }, [list]);

  return seen;
}
