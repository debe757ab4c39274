import { type CSSProperties, type ReactNode, useState } from 'react';
import { readSidePanelWidth, saveSidePanelWidth } from './sidePanelWidth';
import { ThreadPanelResizer } from './ThreadPanelResizer';
import styles from './ThreadPanelSlot.module.css';

interface ThreadPanelSlotProps {
  children: ReactNode;
  resizeLabel?: string;
}

const SLOT = 'thread-panel-slot';

/** The column beside the conversation that holds whichever side panel is open. */
export function ThreadPanelSlot({ children, resizeLabel }: ThreadPanelSlotProps) {
  const [width, setWidth] = useState(readSidePanelWidth);
  return (
    <div
      id={SLOT}
      data-testid={SLOT}
      className={`homeCenterModal homeCenterModal--thread ${styles.slot}`}
      style={{ '--thread-panel-width': `${width}px` } as CSSProperties}
    >
      <ThreadPanelResizer
        controls={SLOT}
        width={width}
        onResize={setWidth}
        onResizeEnd={saveSidePanelWidth}
        label={resizeLabel}
      />
      {children}
    </div>
  );
}
