import { type RefObject, useLayoutEffect, useState } from 'react';
import { clamp } from '../../../common/clamp';
import { WidthHandle } from '../../foundation/controls/WidthHandle';
import { translator } from '../../foundation/text/translator';
import styles from './NavigationPanelResizer.module.css';

const STORED = 'chatNavigationPanelSize';
const widths = { least: 220, usual: 280, most: 500 };
/**
 * Distance from the default width, in pixels. If the user drags the column closer than this, it gets exactly the
 * default width.
 */
const SNAP = 15;

const snapped = (width: number) => (Math.abs(width - widths.usual) <= SNAP ? widths.usual : width);

function storedWidth(): number {
  const width = Number.parseFloat(localStorage.getItem(STORED) ?? '') || widths.usual;
  return clamp(width, widths.least, widths.most);
}

interface NavigationPanelResizerProps {
  homeLeftRef: RefObject<HTMLElement | null>;
  /** The element ID of the column that is resized. */
  controls: string;
}

export function NavigationPanelResizer({ homeLeftRef, controls }: NavigationPanelResizerProps) {
  const [width, setWidth] = useState(storedWidth);
  useLayoutEffect(() => {
    if (homeLeftRef.current) homeLeftRef.current.style.width = `${width}px`;
  }, [homeLeftRef, width]);
  return (
    <WidthHandle
      label={translator.__('resize_left_panel')}
      width={width}
      controls={controls}
      limits={widths}
      className={styles.bar}
      onResize={(wanted) => setWidth(snapped(wanted))}
      onResizeEnd={(wanted) => localStorage.setItem(STORED, `${snapped(wanted)}px`)}
    />
  );
}
