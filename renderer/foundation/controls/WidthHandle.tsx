import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import styles from './WidthHandle.module.css';

export interface WidthHandleProps {
  label: string;
  /** That the column should have, in pixels: where there is no room it is drawn narrower. */
  width: number;
  limits: { least: number; most: number };
  /** The id of the column. */
  controls: string;
  /** The column is the one after the handle, not the one before it. */
  isOfNext?: boolean;
  /** Says where the handle stands. */
  className: string | undefined;
  testId?: string;
  onResize: (width: number) => void;
  /** The width stays: it can be remembered. */
  onResizeEnd: (width: number) => void;
}

interface Grip {
  x: number;
  /** As the column is drawn. */
  width: number;
  remembered: number;
}

const KEY_STEP = 16;

/** The edge between two columns, with which the width of one is set, by pointer or by keys. */
export function WidthHandle(props: WidthHandleProps) {
  const { label, width, limits, controls, isOfNext = false, className, testId, onResize, onResizeEnd } = props;
  const { least, most } = limits;
  const direction = isOfNext ? -1 : 1;
  /** Where the pointer took hold; null while nothing is dragged. */
  const start = useRef<Grip | null>(null);
  const gripAt = (x: number): Grip => ({
    x,
    width: document.getElementById(controls)?.offsetWidth || width,
    remembered: width,
  });
  /** Whoever wants more than there is room for doesn't lose what is remembered for wider windows. */
  const widthAt = (x: number, grip: Grip) => {
    const wanted = grip.width + direction * (x - grip.x);
    return wanted > grip.width ? Math.max(wanted, grip.remembered) : wanted;
  };
  const within = (wanted: number) => Math.min(Math.max(Math.round(wanted), least), most);
  const end = (wanted: number) => {
    onResize(within(wanted));
    onResizeEnd(within(wanted));
  };

  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0 || start.current !== null) return;
    event.preventDefault();
    start.current = gripAt(event.clientX);
    event.currentTarget.setPointerCapture(event.pointerId);
  }
  function onPointerMove({ clientX }: PointerEvent): void {
    if (start.current) onResize(within(widthAt(clientX, start.current)));
  }
  function onEnd({ clientX }: PointerEvent): void {
    // A mere click leaves the width as it is remembered.
    if (start.current && clientX !== start.current.x) end(widthAt(clientX, start.current));
    start.current = null;
  }
  function onKeyDown(event: KeyboardEvent): void {
    const wanted = new Map([
      ['ArrowLeft', widthAt(-KEY_STEP, gripAt(0))],
      ['ArrowRight', widthAt(KEY_STEP, gripAt(0))],
      ['Home', least],
      ['End', most],
    ]).get(event.key);
    if (wanted === undefined) return;
    event.preventDefault();
    end(wanted);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule is no handle
    <div
      className={`${styles.handle} ${className}`}
      role="separator"
      aria-orientation="vertical"
      aria-controls={controls}
      aria-label={label}
      aria-valuenow={width}
      aria-valuemin={least}
      aria-valuemax={most}
      tabIndex={0}
      data-testid={testId}
      onKeyDown={onKeyDown}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onEnd}
      onPointerCancel={onEnd}
    />
  );
}
