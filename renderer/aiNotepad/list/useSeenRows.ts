import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { firstRowBelow, type ListLayout, rowWithId } from './listLayout';

/** Rows come and go by so many pixels at a time, and as much is ready beyond what is seen. */
const STEP = 320;

export interface Stretch {
  from: number;
  to: number;
}

/**
 * Which stretch of a long list is seen. When rows come or go above it, what the person looks at stays where it is; another
 * list begins at its top.
 */
export function useSeenRows(list: RefObject<HTMLElement | null>, layout: ListLayout, listName: string): Stretch {
  const [seen, setSeen] = useState<Stretch>({ from: 0, to: 4 * STEP });
  /** The first row that is seen, and how far it stands above the edge. */
  const anchor = useRef<{ id: string; above: number } | null>(null);
  const shown = useRef(layout);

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
      anchor.current = first && scrollTop > 0 ? { id: first.id, above: scrollTop - first.top } : null;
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: by its name one knows another list
  useLayoutEffect(() => {
    anchor.current = null;
    if (list.current) list.current.scrollTop = 0;
  }, [listName, list]);

  useLayoutEffect(() => {
    shown.current = layout;
    const row = rowWithId(layout, anchor.current?.id ?? null);
    if (!row || !list.current || !anchor.current) return;
    const wanted = row.top + anchor.current.above;
    if (Math.abs(wanted - list.current.scrollTop) >= 1) list.current.scrollTop = wanted;
  }, [layout, list]);

  return seen;
}
