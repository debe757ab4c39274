import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { firstRowBelow, type ListLayout, rowWithId } from './listLayout';

/** The rendered part of the list extends at least this many pixels beyond the visible part. */
const STEP = 320;

export interface VisibleRange {
  from: number;
  to: number;
}

/**
 * Name of the list that was visible last. If the user returns to the same list, for example from a chat, its scroll
 * position is restored.
 */
let seenList = '';
/** The first visible row, and how many of its pixels are hidden above the top edge of the list. */
let anchor: { id: string; above: number } | null = null;
atSessionEnd(() => {
  seenList = '';
  anchor = null;
});

/**
 * Returns the visible part of a long list. When rows are added or removed above, the visible ones stay in place.
 * Another list is shown from its top.
 */
export function useVisibleRows(
  list: RefObject<HTMLElement | null>,
  layout: ListLayout,
  listName: string,
): VisibleRange {
  const [seen, setSeen] = useState<VisibleRange>({ from: 0, to: 4 * STEP });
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
      // If the user has scrolled down, the first visible row stays in place when rows are added above it. At the top of
      // the list, the added rows become visible instead.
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
