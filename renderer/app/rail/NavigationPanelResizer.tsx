import { type KeyboardEvent, type PointerEvent, type RefObject, useLayoutEffect, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import styles from './NavigationPanelResizer.module.css';

const STORED = 'chatNavigationPanelSize';
const USUAL = 280;
const NARROWEST = 220;
const WIDEST = 500;
const SNAP = 15;
const KEY_STEP = 16;

const within = (width: number) => Math.min(WIDEST, Math.max(NARROWEST, width));

/** The width for a pointer at some distance from the column's start; null outside the limits. */
export function draggedWidth(distance: number): number | null {
  if (Math.abs(distance - USUAL) <= SNAP) return USUAL;
  return distance === within(distance) ? distance : null;
}

export function widthForKey(key: string, width: number): number | null {
  const widths: Record<string, number> = {
    ArrowLeft: width - KEY_STEP,
    ArrowRight: width + KEY_STEP,
    Home: NARROWEST,
    End: WIDEST,
  };
  return Object.hasOwn(widths, key) ? within(widths[key] as number) : null;
}

const storedWidth = () => within(Number.parseFloat(localStorage.getItem(STORED) ?? '') || USUAL);
const store = (width: number) => localStorage.setItem(STORED, `${width}px`);

/** Sets how wide the column beside it is, and remembers it. */
export function NavigationPanelResizer({ homeLeftRef }: { homeLeftRef: RefObject<HTMLElement | null> }) {
  const [width, setWidth] = useState(storedWidth);
  useLayoutEffect(() => {
    if (homeLeftRef.current) homeLeftRef.current.style.width = `${width}px`;
  }, [homeLeftRef, width]);

  const drag = ({ buttons, clientX }: PointerEvent) => {
    const column = homeLeftRef.current;
    const dragged = column && buttons === 1 ? draggedWidth(clientX - column.getBoundingClientRect().left) : null;
    if (dragged !== null) setWidth(dragged);
  };
  const press = (event: KeyboardEvent) => {
    const next = widthForKey(event.key, width);
    if (next === null) return;
    event.preventDefault();
    setWidth(next);
    store(next);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule is no handle
    <div
      className={styles.bar}
      role="separator"
      aria-orientation="vertical"
      aria-label={translator.__('resize_left_panel')}
      aria-valuenow={width}
      aria-valuemin={NARROWEST}
      aria-valuemax={WIDEST}
      tabIndex={0}
      onKeyDown={press}
      onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
      onPointerMove={drag}
      onLostPointerCapture={() => store(width)}
    />
  );
}
