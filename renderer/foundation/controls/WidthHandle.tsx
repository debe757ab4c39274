import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { clamp } from '../../../common/clamp';
import styles from './WidthHandle.module.css';

export interface WidthHandleProps {
  label: string;
  /** The wanted width of the column in pixels. It is drawn narrower if there isn't enough room. */
  width: number;
  limits: { least: number; most: number };
  /** The ID of the column whose width the user changes. */
  controls: string;
  /** True when the column is after the handle, not before it. */
  isOfNext?: boolean;
  /** CSS class that sets the position of the handle. */
  className: string | undefined;
  testId?: string;
  onResize: (width: number) => void;
  /** Called after a drag or a key press, with the width to remember. */
  onResizeEnd: (width: number) => void;
}

interface Grip {
  x: number;
  /** The visible width. In a narrow window, it is smaller than `remembered`. */
  width: number;
  remembered: number;
}

const KEY_STEP = 16;

/** A handle between two columns. The user changes the width of one of them with the pointer or the arrow keys. */
export function WidthHandle(props: WidthHandleProps) {
  const { label, width, limits, controls, isOfNext = false, className, testId, onResize, onResizeEnd } = props;
  const { least, most } = limits;
  const direction = isOfNext ? -1 : 1;
  /** Where the drag began. Null while nothing is dragged. */
  const start = useRef<Grip | null>(null);
  const gripAt = (x: number): Grip => ({
    x,
    width: document.getElementById(controls)?.offsetWidth || width,
    remembered: width,
  });
  /**
   * Returns the new width when the user moves the handle. In a narrow window, a column with a remembered width of 400
   * pixels may be drawn with 300. If the user makes it a little wider, the remembered width must stay 400, and not
   * become 310.
   */
  const widthAt = (x: number, grip: Grip) => {
    const wanted = grip.width + direction * (x - grip.x);
    return wanted > grip.width ? Math.max(wanted, grip.remembered) : wanted;
  };
  const within = (wanted: number) => clamp(Math.round(wanted), least, most);
  const end = (wanted: number) => {
    onResize(within(wanted));
    onResizeEnd(within(wanted));
  };

  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0 || start.current !== null) return;
    event.preventDefault();
    start.current = gripAt(event.clientX);
    try {
      event.currentTarget.setPointerCapture(event.pointerId);
    } catch {
      // A finger may already have left the screen. The drag then ends with the next event.
    }
  }
  function onPointerMove({ clientX }: PointerEvent): void {
    if (start.current) onResize(within(widthAt(clientX, start.current)));
  }
  function onEnd({ clientX }: PointerEvent): void {
    // A click without a drag doesn't change the remembered width.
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
    // biome-ignore lint/a11y/useSemanticElements: an hr element can't be dragged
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
