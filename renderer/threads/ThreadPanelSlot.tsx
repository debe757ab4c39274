/*
 * Lays out the side panel's column, holding its width in local state and passing it to CSS as a
 * custom property.
 */
import { type CSSProperties, type ReactNode, useState } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../foundation/store/store';
import { readSidePanelWidth, saveSidePanelWidth } from './sidePanelWidth';
import { ThreadPanelResizer } from './ThreadPanelResizer';
import styles from './ThreadPanelSlot.module.css';

interface ThreadPanelSlotProps {
  children: ReactNode;
  resizeLabel?: string;
}

/**
 * Used both as the element's ID and as the handle's `controls`, so the two must stay equal.
 */
const SLOT = 'thread-panel-slot';

/** The column with the open side panel, beside the conversation. */
export function ThreadPanelSlot({ children, resizeLabel }: ThreadPanelSlotProps) {
  // The function is passed uncalled, so the saved width is read only for the initial state. Later
  // changes come through `setWidth`.
  const [width, setWidth] = useState(readSidePanelWidth);
  const isNarrow = useSelector((state: RootState) => state.navigation.isNarrow);
  return (
    <div
      id={SLOT}
      data-testid={SLOT}
      className={`homeCenterModal homeCenterModal--thread ${styles.slot} ${isNarrow ? styles.covering : ''}`}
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
