import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { translator } from '../foundation/text/translator';
import { clampPanelWidth, sidePanelWidths } from './sidePanelWidth';
import styles from './ThreadPanelSlot.module.css';

interface ThreadPanelResizerProps {
  /** The id of the element whose width it sets. */
  controls: string;
  width: number;
  onResize: (width: number) => void;
  onResizeEnd: (width: number) => void;
  label?: string;
}

const KEY_STEP = 16;

/** The handle on the left edge of a panel that stands at the right of the window. */
export function ThreadPanelResizer({ controls, width, onResize, onResizeEnd, label }: ThreadPanelResizerProps) {
  /** Where the panel's right edge would be if its left one stood under the pointer; null while nothing is dragged. */
  const anchor = useRef<number | null>(null);

  const start = (event: PointerEvent) => {
    if (event.button !== 0 || anchor.current !== null) return;
    event.preventDefault();
    anchor.current = event.clientX + width;
    event.currentTarget.setPointerCapture(event.pointerId);
  };
  const drag = ({ clientX }: PointerEvent) => {
    if (anchor.current !== null) onResize(clampPanelWidth(anchor.current - clientX));
  };
  const end = ({ clientX }: PointerEvent) => {
    if (anchor.current === null) return;
    onResizeEnd(clampPanelWidth(anchor.current - clientX));
    anchor.current = null;
  };
  const press = (event: KeyboardEvent) => {
    const { least, most } = sidePanelWidths;
    const widths: Record<string, number> = {
      ArrowLeft: width + KEY_STEP,
      ArrowRight: width - KEY_STEP,
      Home: least,
      End: most,
    };
    if (!Object.hasOwn(widths, event.key)) return;
    event.preventDefault();
    const next = clampPanelWidth(widths[event.key] as number);
    onResize(next);
    onResizeEnd(next);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule is no handle
    <div
      className={styles.handle}
      role="separator"
      aria-orientation="vertical"
      aria-controls={controls}
      aria-label={label ?? translator.__('chat_resize_thread_panel')}
      aria-valuenow={width}
      aria-valuemin={sidePanelWidths.least}
      aria-valuemax={sidePanelWidths.most}
      tabIndex={0}
      data-testid="thread-panel-resizer"
      onKeyDown={press}
      onPointerDown={start}
      onPointerMove={drag}
      onPointerUp={end}
      onPointerCancel={end}
    />
  );
}
