import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { translator } from '../../foundation/text/translator';
import styles from './NotepadPanel.module.css';
import { clampSidebarWidth, sidebarWidths } from './panelLayout';

interface NotepadSidebarResizerProps {
  /** The id of the column whose width it sets. */
  controls: string;
  width: number;
  onResize: (width: number) => void;
  onResizeEnd: (width: number) => void;
}

const KEY_STEP = 16;

/** The handle between the list and what is open of it. */
export function NotepadSidebarResizer({ controls, width, onResize, onResizeEnd }: NotepadSidebarResizerProps) {
  /** Where the column begins, as the pointer has it; null while nothing is dragged. */
  const start = useRef<number | null>(null);

  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0 || start.current !== null) return;
    event.preventDefault();
    start.current = event.clientX - width;
    event.currentTarget.setPointerCapture(event.pointerId);
  }
  function onPointerMove({ clientX }: PointerEvent): void {
    if (start.current !== null) onResize(clampSidebarWidth(clientX - start.current));
  }
  function onEnd({ clientX }: PointerEvent): void {
    if (start.current === null) return;
    onResizeEnd(clampSidebarWidth(clientX - start.current));
    start.current = null;
  }
  function onKeyDown(event: KeyboardEvent): void {
    const wanted = new Map([
      ['ArrowLeft', width - KEY_STEP],
      ['ArrowRight', width + KEY_STEP],
      ['Home', sidebarWidths.least],
      ['End', sidebarWidths.most],
    ]).get(event.key);
    if (wanted === undefined) return;
    event.preventDefault();
    onResizeEnd(clampSidebarWidth(wanted));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule is no handle
    <div
      className={styles.resizer}
      role="separator"
      aria-orientation="vertical"
      aria-controls={controls}
      aria-label={translator.__('ai_notepad_resize_sidebar')}
      aria-valuenow={width}
      aria-valuemin={sidebarWidths.least}
      aria-valuemax={sidebarWidths.most}
      tabIndex={0}
      onKeyDown={onKeyDown}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onEnd}
      onPointerCancel={onEnd}
    />
  );
}
