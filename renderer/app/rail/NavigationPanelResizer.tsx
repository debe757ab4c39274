import { type PointerEvent, type RefObject, useLayoutEffect } from 'react';
import styles from './NavigationPanelResizer.module.css';

const STORED = 'chatNavigationPanelSize';
const USUAL = 280;
const NARROWEST = 220;
const WIDEST = 500;
const SNAP = 15;

/** The width for a pointer at some distance from the column's start; null outside the limits. */
export function draggedWidth(distance: number): number | null {
  if (Math.abs(distance - USUAL) <= SNAP) return USUAL;
  return distance >= NARROWEST && distance <= WIDEST ? distance : null;
}

/** Sets how wide the column beside it is, and remembers it. */
export function NavigationPanelResizer({ homeLeftRef }: { homeLeftRef: RefObject<HTMLElement | null> }) {
  useLayoutEffect(() => {
    if (homeLeftRef.current) homeLeftRef.current.style.width = localStorage.getItem(STORED) ?? `${USUAL}px`;
  }, [homeLeftRef]);

  const drag = ({ buttons, clientX }: PointerEvent) => {
    const column = homeLeftRef.current;
    if (buttons !== 1 || !column) return;
    const width = draggedWidth(clientX - column.getBoundingClientRect().left);
    if (width !== null) column.style.width = `${width}px`;
  };
  const store = () => localStorage.setItem(STORED, homeLeftRef.current?.style.width ?? '');

  return (
    <div
      className={styles.bar}
      onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
      onPointerMove={drag}
      onLostPointerCapture={store}
    />
  );
}
